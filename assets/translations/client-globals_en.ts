<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>GlobalObj</name>
    <message>
        <source>SD</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>HD</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>UC</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>LD</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Cloud playback</source>
        <translation>Cloud</translation>
    </message>
    <message>
        <source>Sd playback</source>
        <translation>SD Card</translation>
    </message>
    <message>
        <source>%1x</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>%1s</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>1 window</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>4 windows</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>9 windows</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>16 windows</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Motion detection</source>
        <translation>Motion</translation>
    </message>
    <message>
        <source>Sound detection</source>
        <translation>Sound</translation>
    </message>
    <message>
        <source>Face alarm</source>
        <translation>Face</translation>
    </message>
    <message>
        <source>Loitering alarm</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Area intrusion</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Thrown object</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>E-bike detection</source>
        <translation>E-bike</translation>
    </message>
    <message>
        <source>Bicycle detection</source>
        <translation>Bicycle</translation>
    </message>
    <message>
        <source>Vehicle detection</source>
        <translation>Vehicle</translation>
    </message>
    <message>
        <source>No mask</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No chef&apos;s hat</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No chef&apos;s uniform</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Button alarm</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Person detection</source>
        <translation>Person</translation>
    </message>
    <message>
        <source>Crying detection</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Doorbell</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Lock tampering</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Low battery</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The device information could not be read</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Please select device!</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The live address could not be fetched</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The device is offline</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The device is off or asleep</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>There is no recording at this time</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The list of recordings could not be loaded</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No internet connection</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The recording cannot be opened</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>The video format is not supported</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>No video data received</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Default error</source>
        <translation>Unknown error</translation>
    </message>
</context>
</TS>
