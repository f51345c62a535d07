/*
 * Holds the pictures and the layout table that the client's pages share. Both exist as empty
 * globals from program start; SharedPictures::load and GlobalObj::InitTables fill them, and
 * releaseSharedObjects empties them again. Loading and releasing must both happen while the
 * application object exists, because QPixmap depends on it.
 */
#include "SharedObjects.h"

SharedPictures g_sharedPictures;
std::map<SPLIT_SCREEN_MODE, SplitScreen> g_splitScreens;

void SharedPictures::load()
{
    // Each picture is loaded once and then shared by pointer. A wrong path is not reported here:
    // it gives a valid pointer to a null pixmap, which draws nothing.
    const auto picture = [](const QString &path) { return std::make_shared<QPixmap>(path); };

    // A second call replaces the pointers, while anyone who copied an earlier one keeps the old
    // picture.
    expanded = picture(":/Orvane/Assets/Image/ico_down_arrow.png");
    collapsed = picture(":/Orvane/Assets/Image/ico_right_arrow.png");
    rowIndent = picture(":/Orvane/Assets/Image/ico_spec.png");
    more = picture(":/Orvane/Assets/Image/ico_more.png");
    asList = picture(":/Orvane/Assets/Image/ico_edit.png");
    asCards = picture(":/Orvane/Assets/Image/HomeMenu/ico_tpms.png");
    add = picture(":/Orvane/Assets/Image/HomeMenu/lx_ico_add.png");

    camera = picture(":/Orvane/Assets/Image/ico_cam.svg");
    cameraOffline = picture(":/Orvane/Assets/Image/ico_cam_offline.svg");
    smokeDetector = picture(":/Orvane/Assets/Image/icon_yangan.png");
    smokeDetectorOffline = picture(":/Orvane/Assets/Image/icon_yangan_offline.png");
    emergencyButton = picture(":/Orvane/Assets/Image/icon_sos.png");
    emergencyButtonOffline = picture(":/Orvane/Assets/Image/icon_sos_off.png");
    gateway = picture(":/Orvane/Assets/Image/icon_wg.png");

    checked = picture(":/Orvane/Assets/Image/CheckBox/checkbox_select.png");
    unchecked = picture(":/Orvane/Assets/Image/CheckBox/checkbox_unselect.png");
    checkDisabled = picture(":/Orvane/Assets/Image/CheckBox/checkbox_disable.png");

    sortByLabel = picture(":/DevLabel/Assets/Image/DevLabel/icon_bqpx.svg");
    sortByLabelActive = picture(":/DevLabel/Assets/Image/DevLabel/icon_bqpx_press.svg");
    sortByState = picture(":/DevLabel/Assets/Image/DevLabel/icon_zxsbpx.svg");
    sortByStateActive = picture(":/DevLabel/Assets/Image/DevLabel/icon_zxsbpx_press.svg");
    sortByDefault = picture(":/DevLabel/Assets/Image/DevLabel/icon_px.svg");
    sortByDefaultActive = picture(":/DevLabel/Assets/Image/DevLabel/icon_px_press.svg");

    moveUp = picture(":/VideoPolling/Assets/Image/VideoPolling/icon_s.svg");
    // The space belongs to the resource's name and must match it exactly.
    moveDown = picture(":/VideoPolling/Assets/Image/VideoPolling/icon_x 2.svg");
    moveToTop = picture(":/VideoPolling/Assets/Image/VideoPolling/icon_szd.svg");
    moveToBottom = picture(":/VideoPolling/Assets/Image/VideoPolling/icon_xzd.svg");

    noThumbnail = picture(":/Orvane/Assets/Image/ico_log_tp.png");
    play = picture(":/Orvane/Assets/Image/HomeMenu/ico_play.png");
    verified = picture(":/Orvane/Assets/Image/LanPlay/ico_verified.png");
    dragged = picture(":/UICommon/Assert/Image/video.jpg");

    // The model's name is both the key and the file name, so DK-B200 loads DK-B200.png. A new
    // model needs an entry here and a picture of that name.
    for (const char *model : {"DK-B200", "DK-C100", "DK-D200", "DK-E100", "DK-P300"})
        models[model] = picture(QStringLiteral(":/Orvane/Assets/Image/LanPlay/%1.png").arg(model));
}

// Globals are destroyed only after main has returned, which is too late for pixmaps, so they are
// released by this call. Window counts looked up afterwards are 0.
void releaseSharedObjects()
{
    g_splitScreens.clear();
    // Assigning an empty object drops all the pointers at once, those in models included. A pixmap
    // is freed when its last other holder lets go.
    g_sharedPictures = {};
}
