<?xml version="1.0" encoding="utf-8"?>
<!DOCTYPE TS>
<TS version="2.1" language="en_US">
<context>
    <name>Fennick::GraphicsItem</name>
    <message>
        <source>polygon</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>ellipse</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>rectangle</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>bezier</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>line</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>Fennick::GraphicsItemGroup</name>
    <message>
        <source>group</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>Fennick::GraphicsTextItem</name>
    <message>
        <source>word</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Text</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>QObject</name>
    <message>
        <source>Undo Add %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Add %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Item at (%1, %2)</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo Delete %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Delete %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo Move %1,%2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Move %1,%2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> mergeWith Resize %1,%2,%3,%4</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo Resize %1,%2 ,handle:%3</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Resize %1,%2 ,handle:%3</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source> mergeWith Control %1,%2,%3</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo Control %1,%2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Control %1,%2</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo Rotate %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Rotate %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo Group %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo Group %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Undo UnGroup %1</source>
        <translation type="unfinished"></translation>
    </message>
    <message>
        <source>Redo UnGroup %1</source>
        <translation type="unfinished"></translation>
    </message>
</context>
<context>
    <name>WgtCustomDraw</name>
    <message>
        <source>DetectEdit</source>
        <translation type="unfinished"></translation>
    </message>
</context>
</TS>
