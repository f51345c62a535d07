/*
 * Creates the event texts and the two tables that pick one by module number or by application id.
 * The object comes first because the tables copy their texts from it, and the globals of one
 * source file are initialised from top to bottom.
 */
#include "UsageEvents.h"

const UsageEvents g_usageEvents;

// Module 4, for example, gives pc_face_recognition_duration. QMap::value returns an empty text for
// a number that isn't listed, such as 12.
const QMap<int, QString> g_moduleDurationEvents{
    {0, g_usageEvents.pc_big_screen_duration},
    {1, g_usageEvents.pc_monitor_duration},
    {2, g_usageEvents.pc_staff_duration},
    {3, g_usageEvents.pc_offline_alarm_duration},
    {4, g_usageEvents.pc_face_recognition_duration},
    {5, g_usageEvents.pc_halvesk_duration},
    {6, g_usageEvents.pc_record_down_duration},
    {7, g_usageEvents.pc_appstore_duration},
    {8, g_usageEvents.pc_emergency_propagation_duration},
    {9, g_usageEvents.pc_setting_duration},
    {10, g_usageEvents.pc_alarmcenter_duration},
    {11, g_usageEvents.pc_quorvale_duration},
};

// The ids are kept as text: 601783205792962560 lies above 2^53, where a double can no longer hold
// every whole number.
const std::map<QString, QString> g_villageApplicationEvents{
    {"601783205792962560", g_usageEvents.pc_quorvale_party_building},
    {"601782747321980928", g_usageEvents.pc_quorvale_information_delivery},
    {"601783044802992128", g_usageEvents.pc_quorvale_hometown_scenery},
    {"601782161339963392", g_usageEvents.pc_quorvale_overview},
    {"601781750306560000", g_usageEvents.pc_quorvale_txl},
    {"601783380800296960", g_usageEvents.pc_quorvale_information_management},
    {"602539070096317440", g_usageEvents.pc_cloud_mass},
    {"604601332924125184", g_usageEvents.pc_quorvale_outbound_platform},
    {"601781978652858368", g_usageEvents.pc_quorvale_health_code},
    {"601782385902999552", g_usageEvents.pc_quorvale_nucleic_acid},
    {"601782578253780992", g_usageEvents.pc_quorvale_message_collect},
};
