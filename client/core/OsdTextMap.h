#pragma once

#include <QJsonObject>
#include <QMetaType>
#include <QString>

#include <map>
#include <vector>

// The custom texts that a camera draws into its video.

enum OSDLocationType : int {
    OSD_LEFT_BOTTOM = 0,  // one line
    OSD_RIGHT_BOTTOM = 1, // several lines, the top one first
    OSD_POSITIONED = 2    // each at a position of its own
};
Q_DECLARE_METATYPE(OSDLocationType)

struct OsdTextItem
{
    QString text;
    int x = 0; // in 1/10000 of the video's width, from the left
    int y = 0; // in 1/10000 of its height, from the top

    // What the camera has stored with the text, such as its colour and whether it is shown. Empty for a new text;
    // without "pos", the text gets a new place in its corner.
    QJsonObject stored = {};
};

using OsdTextMap = std::map<OSDLocationType, std::vector<OsdTextItem>>;
