#pragma once

#include <QString>

#include <cstdint>
#include <map>

// The events of the second device family that the time line marks, as the client asks the service for them.
inline const QString g_timelineEventFilter =
    QStringLiteral("MoveDetection,VOICE,FACE,CryVoiceDetect,PEOPLE,LOCK_DOORBELL,PIR,LOCK_PRY,LOW_BATTERY,LIFT_CAR,"
                   "ALERT,LIFT_BIKE,highThrowAlarm");

// Their numbers on the time line. Events of other types are not shown there.
inline const std::map<QString, std::int32_t> g_timelineEventNumbers{
    {"MoveDetection", 1}, {"VOICE", 2},           {"PEOPLE", 3},          {"FACE", 4},     {"LOCK_DOORBELL", 5},
    {"PIR", 6},           {"LOCK_PRY", 7},        {"LOW_BATTERY", 8},     {"LIFT_CAR", 9}, {"ALERT", 10},
    {"LIFT_BIKE", 11},    {"CryVoiceDetect", 12}, {"highThrowAlarm", 13},
};
