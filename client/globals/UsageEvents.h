/*
 * Names the usage events in one constant object and offers two ways to pick one without naming it:
 * by the number of a module and by the id of a village application. Each member is spelt like its
 * text and gets that text from its own initialiser, so creating the object is enough to fill it.
 * The tables copy their texts from that object during start-up, so initialisers of globals in
 * other source files can't count on them. An event that belongs in a table needs an entry there as
 * well as a member here.
 */
#pragma once

#include <QMap>
#include <QString>

#include <map>

// The names under which the client reports how it is used. The service knows them by exactly these texts.
struct UsageEvents
{
    // Face library
    const QString pc_face_enable_baselib = "pc_face_enable_baselib";
    // The texts for cancel and confirm start with this one, so a comparison has to cover the whole
    // text and not just a prefix.
    const QString pc_face_recognition_add = "pc_face_recognition_add";
    const QString pc_face_recognition_add_cancel = "pc_face_recognition_add_cancel";
    const QString pc_face_recognition_add_confirm = "pc_face_recognition_add_confirm";
    // Also reached through g_moduleDurationEvents under number 4, so a change of this text changes
    // what the table gives.
    const QString pc_face_recognition_duration = "pc_face_recognition_duration";
    const QString pc_face_recognition_visit = "pc_face_recognition_visit";
    // Spelt "recongnition", unlike its neighbours. The text is what the service knows, so this
    // spelling has to stay.
    const QString pc_face_recongnition_del = "pc_face_recongnition_del";

    // Alarm video and alarm centre
    const QString pc_alarm_play_lag = "pc_alarm_play_lag";
    // Lag, loading time and watch time form a set of three that recurs with the prefixes pc_live,
    // pc_cloud and pc_sdcard.
    const QString pc_alarm_play_loadingtime = "pc_alarm_play_loadingtime";
    const QString pc_alarm_watch_time = "pc_alarm_watch_time";
    // Module 10 leads to this text, while pc_alarm_watch_time is in neither table and has to be
    // named directly.
    const QString pc_alarmcenter_duration = "pc_alarmcenter_duration";

    // Application store
    const QString pc_app = "pc_app";
    // Module 7 in g_moduleDurationEvents. pc_app is an event of its own, although this text starts
    // with it.
    const QString pc_appstore_duration = "pc_appstore_duration";

    // Big screen and information screens
    const QString pc_big_screen_duration = "pc_big_screen_duration";
    const QString pc_a_fire_control_screen_click = "pc_a_fire_control_screen_click";
    const QString pc_a_manage_page_click = "pc_a_manage_page_click";
    const QString pc_data_screen_click = "pc_data_screen_click";
    // Not in g_moduleDurationEvents, where module 0 leads to pc_big_screen_duration. Code that
    // reports this one has to use the member itself.
    const QString pc_data_screen_duration = "pc_data_screen_duration";
    const QString pc_module_editing_click = "pc_module_editing_click";
    const QString pc_party_screen_click = "pc_party_screen_click";
    const QString pc_raise_old_screen_click = "pc_raise_old_screen_click";
    const QString pc_data_screen_visit = "pc_data_screen_visit";
    const QString pc_information_screen_duration = "pc_information_screen_duration";
    // Editing has a duration and a visit apart from those of the screen itself. No module number
    // leads to any of the four.
    const QString pc_information_screen_edit_duration = "pc_information_screen_edit_duration";
    const QString pc_information_screen_edit_visit = "pc_information_screen_edit_visit";
    const QString pc_information_screen_visit = "pc_information_screen_visit";

    // Tabs of the home page
    const QString pc_follow_duration = "pc_follow_duration";
    const QString pc_follow_visit = "pc_follow_visit";
    // Easily taken for pc_record_down_duration, which is the one that module 6 leads to. This one
    // isn't in the table.
    const QString pc_record_duration = "pc_record_duration";
    const QString pc_record_visit = "pc_record_visit";

    // Polling tasks
    const QString pc_inspect_add = "pc_inspect_add";
    const QString pc_inspect_add_cancel = "pc_inspect_add_cancel";
    const QString pc_inspect_add_confirm = "pc_inspect_add_confirm";
    const QString pc_inspect_duration = "pc_inspect_duration";
    const QString pc_inspect_history = "pc_inspect_history";
    const QString pc_inspect_visit = "pc_inspect_visit";
    const QString pc_key_pager = "pc_key_pager";

    // Live view
    const QString pc_custom_split_1_screen = "pc_custom_split_1_screen";
    // There are as many of these texts as layouts that the user designs, SPLIT_SCREEN_CUSTOM_FIRST
    // to SPLIT_SCREEN_CUSTOM_LAST, which are 201 to 203.
    const QString pc_custom_split_2_screen = "pc_custom_split_2_screen";
    const QString pc_custom_split_3_screen = "pc_custom_split_3_screen";
    const QString pc_live = "pc_live";
    // The number matches the count of windows and not the value of SPLIT_SCREEN_MODE: 16 windows
    // are SPLIT_SCREEN_16, whose value is 4.
    const QString pc_live_16_screen = "pc_live_16_screen";
    const QString pc_live_1_screen = "pc_live_1_screen";
    const QString pc_live_4_screen = "pc_live_4_screen";
    const QString pc_live_9_screen = "pc_live_9_screen";
    const QString pc_live_alarm = "pc_live_alarm";
    const QString pc_live_alarm_search = "pc_live_alarm_search";
    const QString pc_live_alarm_type = "pc_live_alarm_type";
    // One text for the whole choice: it doesn't tell which VIDEO_QUALITY was picked, whereas the
    // standard layouts have a text for each window count.
    const QString pc_live_clarity = "pc_live_clarity";
    const QString pc_live_full_screen = "pc_live_full_screen";
    const QString pc_live_live_history = "pc_live_live_history";
    const QString pc_live_mute = "pc_live_mute";
    const QString pc_live_pcs = "pc_live_pcs";
    const QString pc_live_play_lag = "pc_live_play_lag";
    const QString pc_live_play_loadingtime = "pc_live_play_loadingtime";
    const QString pc_live_ptz = "pc_live_ptz";
    // Not the same event as pc_live_full_screen. A count of both ways has to add the two, and
    // likewise for mute and stop.
    const QString pc_live_right_click_full_screen = "pc_live_right_click_full_screen";
    const QString pc_live_right_click_mute = "pc_live_right_click_mute";
    const QString pc_live_right_click_set = "pc_live_right_click_set";
    const QString pc_live_right_click_set_more = "pc_live_right_click_set_more";
    const QString pc_live_right_click_set_name = "pc_live_right_click_set_name";
    const QString pc_live_right_click_set_save = "pc_live_right_click_set_save";
    const QString pc_live_right_click_stop = "pc_live_right_click_stop";
    const QString pc_live_screenshot = "pc_live_screenshot";
    // Also the beginning of pc_live_stop_single and pc_live_stop_video, which are events of their
    // own.
    const QString pc_live_stop = "pc_live_stop";
    const QString pc_live_stop_single = "pc_live_stop_single";
    const QString pc_live_stop_video = "pc_live_stop_video";
    const QString pc_live_talk = "pc_live_talk";
    const QString pc_live_video = "pc_live_video";
    const QString pc_live_volume = "pc_live_volume";
    const QString pc_live_watch_time = "pc_live_watch_time";
    const QString pc_live_watch_time_all = "pc_live_watch_time_all";

    // Playback
    const QString pc_cloud_play_lag = "pc_cloud_play_lag";
    const QString pc_cloud_play_loadingtime = "pc_cloud_play_loadingtime";
    const QString pc_cloud_watch_time = "pc_cloud_watch_time";
    const QString pc_replay = "pc_replay";
    const QString pc_replay_alarm = "pc_replay_alarm";
    const QString pc_replay_alarm_search = "pc_replay_alarm_search";
    const QString pc_replay_alarm_type = "pc_replay_alarm_type";
    const QString pc_replay_cloud = "pc_replay_cloud";
    const QString pc_replay_download = "pc_replay_download";
    const QString pc_replay_download_local = "pc_replay_download_local";
    const QString pc_replay_full_screen = "pc_replay_full_screen";
    const QString pc_replay_history = "pc_replay_history";
    const QString pc_replay_mute = "pc_replay_mute";
    const QString pc_replay_pause = "pc_replay_pause";
    const QString pc_replay_pcs = "pc_replay_pcs";
    const QString pc_replay_replay = "pc_replay_replay";
    const QString pc_replay_screenshot = "pc_replay_screenshot";
    // Written "sd_card" here but "sdcard" in the three events at the end of this group, so one
    // text can't be built from the other.
    const QString pc_replay_sd_card = "pc_replay_sd_card";
    // Names no speed: the five values of VIDEO_SPEED share this text.
    const QString pc_replay_speed_selection = "pc_replay_speed_selection";
    const QString pc_replay_stop_video = "pc_replay_stop_video";
    const QString pc_replay_video = "pc_replay_video";
    const QString pc_replay_volume = "pc_replay_volume";
    const QString pc_sdcard_play_lag = "pc_sdcard_play_lag";
    const QString pc_sdcard_play_loadingtime = "pc_sdcard_play_loadingtime";
    const QString pc_sdcard_watch_time = "pc_sdcard_watch_time";

    // Monitoring and the organisation tree
    const QString pc_monitor_duration = "pc_monitor_duration";
    const QString pc_monitor_organization_device_follow = "pc_monitor_organization_device_follow";
    const QString pc_monitor_organization_device_records = "pc_monitor_organization_device_records";
    const QString pc_monitor_organization_device_remove = "pc_monitor_organization_device_remove";
    // The reverse of pc_monitor_organization_device_follow has its own text, so the name alone
    // tells the two apart.
    const QString pc_monitor_organization_device_unfollow = "pc_monitor_organization_device_unfollow";
    const QString pc_monitor_organization_reload = "pc_monitor_organization_reload";
    const QString pc_monitor_visit = "pc_monitor_visit";

    // Village module
    const QString pc_quorvale_duration = "pc_quorvale_duration";
    // Picked by id through g_villageApplicationEvents, where 601781978652858368 leads here. The
    // member's name plays no part in that lookup.
    const QString pc_quorvale_health_code = "pc_quorvale_health_code";
    const QString pc_quorvale_hometown_scenery = "pc_quorvale_hometown_scenery";
    const QString pc_quorvale_information_delivery = "pc_quorvale_information_delivery";
    const QString pc_quorvale_information_management = "pc_quorvale_information_management";
    // No application id leads to this text in g_villageApplicationEvents, so it has to be named
    // directly.
    const QString pc_brenn_screen = "pc_brenn_screen";
    const QString pc_quorvale_txl = "pc_quorvale_txl";
    const QString pc_quorvale_message_collect = "pc_quorvale_message_collect";
    const QString pc_quorvale_nucleic_acid = "pc_quorvale_nucleic_acid";
    const QString pc_quorvale_outbound_platform = "pc_quorvale_outbound_platform";
    const QString pc_quorvale_overview = "pc_quorvale_overview";
    // Not the event of module 11, which is pc_quorvale_duration. Neither table holds this one.
    const QString pc_quorvale_page_duration = "pc_quorvale_page_duration";
    const QString pc_quorvale_party_building = "pc_quorvale_party_building";
    // Listed in g_villageApplicationEvents under 602539070096317440 although it lacks the prefix
    // of its neighbours, so the prefix doesn't tell which events that table holds.
    const QString pc_cloud_mass = "pc_cloud_mass";

    // Sign-in and sign-out
    const QString pc_get_user_computer_info = "pc_get_user_computer_info";
    const QString pc_guide = "pc_guide";
    const QString pc_login_version = "pc_login_version";
    const QString pc_logout = "pc_logout";
    const QString pc_logout_cancel = "pc_logout_cancel";
    const QString pc_logout_confirm = "pc_logout_confirm";

    // Other modules
    const QString pc_download = "pc_download";
    const QString pc_emergency_propagation_duration = "pc_emergency_propagation_duration";
    // Of the five durations in this group, this is the one without a number in
    // g_moduleDurationEvents. The others have 8, 3, 6 and 5, in the order they stand here.
    const QString pc_map_duration = "pc_map_duration";
    const QString pc_map_visit = "pc_map_visit";
    const QString pc_offline_alarm_duration = "pc_offline_alarm_duration";
    const QString pc_record_down_duration = "pc_record_down_duration";
    const QString pc_halvesk_duration = "pc_halvesk_duration";

    // Client settings and update
    const QString pc_set = "pc_set";
    const QString pc_set_feedback = "pc_set_feedback";
    const QString pc_set_feedback_submit = "pc_set_feedback_submit";
    const QString pc_set_latitude_and_longitude = "pc_set_latitude_and_longitude";
    const QString pc_set_name = "pc_set_name";
    const QString pc_set_photo_storage_path = "pc_set_photo_storage_path";
    const QString pc_set_update = "pc_set_update";
    const QString pc_set_update_later = "pc_set_update_later";
    const QString pc_set_update_now = "pc_set_update_now";
    // A duration that no module number leads to, so it has to be reported through the member.
    const QString pc_set_update_updating_duration = "pc_set_update_updating_duration";
    const QString pc_set_video_storage_path = "pc_set_video_storage_path";
    const QString pc_setting = "pc_setting";
    // Module 9 leads to this text. pc_set and pc_setting are two separate events, and this one
    // extends the second.
    const QString pc_setting_duration = "pc_setting_duration";

    // Staff management
    const QString pc_staff_duration = "pc_staff_duration";
    const QString pc_staff_organization = "pc_staff_organization";
    const QString pc_staff_organization_search = "pc_staff_organization_search";
    const QString pc_staff_share_sms = "pc_staff_share_sms";
    const QString pc_staff_share_sms_send = "pc_staff_share_sms_send";
    const QString pc_staff_share_sms_send_cancel = "pc_staff_share_sms_send_cancel";
    const QString pc_staff_share_sms_send_confirm = "pc_staff_share_sms_send_confirm";
    const QString pc_staff_user = "pc_staff_user";
    const QString pc_staff_user_add = "pc_staff_user_add";
    const QString pc_staff_user_add_cancel = "pc_staff_user_add_cancel";
    // The counterpart of pc_staff_user_add_cancel ends in "_save", while that of
    // pc_staff_user_batch_import_cancel ends in "_confirm". The ending can't be derived from the
    // other texts.
    const QString pc_staff_user_add_save = "pc_staff_user_add_save";
    const QString pc_staff_user_batch_import = "pc_staff_user_batch_import";
    const QString pc_staff_user_batch_import_cancel = "pc_staff_user_batch_import_cancel";
    const QString pc_staff_user_batch_import_confirm = "pc_staff_user_batch_import_confirm";
    const QString pc_staff_user_search = "pc_staff_user_search";
    const QString pc_staff_user_select_organization = "pc_staff_user_select_organization";
    const QString pc_staff_user_select_role = "pc_staff_user_select_role";
    const QString pc_staff_user_template_download = "pc_staff_user_template_download";
    const QString pc_staff_visit = "pc_staff_visit";
};

// Without extern, a const object at namespace scope would be local to its source file. As nothing
// can change it, any thread may read it once start-up is over.
extern const UsageEvents g_usageEvents;

// The event that reports how long a module of the main window was shown, by its number in Module.
extern const QMap<int, QString> g_moduleDurationEvents;

// The event that reports the opening of an application on the village page, by application id.
extern const std::map<QString, QString> g_villageApplicationEvents;
