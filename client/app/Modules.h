#pragma once

// The modules of the main window. The values are the ids of the title bar's buttons.
enum Module {
    BigScreenModule = 0,
    MonitorModule = 1,
    StaffModule = 2,
    OfflineAlarmModule = 3,
    FaceModule = 4,
    SpeakerModule = 5,
    DownloadModule = 6, // has no button
    AppStoreModule = 7,
    EmergencyModule = 8,
    MoreModule = 9,
    AlarmCentreModule = 10,
    VillageModule = 11,
    TovrinModule = 12,
    MerrowDaleModule = 13,
};
