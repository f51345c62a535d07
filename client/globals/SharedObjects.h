#pragma once

#include <QPixmap>
#include <QString>

#include <cstdint>
#include <map>
#include <memory>

// Objects shared by all windows of the client. They are empty until their owners fill them, belong to the GUI thread,
// and need the application object.

// The icons that lists of cameras, branches and polling tasks paint in their rows.
struct SharedPictures
{
    using Picture = std::shared_ptr<QPixmap>;

    Picture expanded;
    Picture collapsed;
    Picture rowIndent; // only its width counts
    Picture more;
    Picture asList;
    Picture asCards;
    Picture add;

    Picture camera;
    Picture cameraOffline;
    Picture smokeDetector;
    Picture smokeDetectorOffline;
    Picture emergencyButton;
    Picture emergencyButtonOffline;
    Picture gateway;

    Picture checked;
    Picture unchecked;
    Picture checkDisabled;

    Picture sortByLabel;
    Picture sortByLabelActive;
    Picture sortByState;
    Picture sortByStateActive;
    Picture sortByDefault;
    Picture sortByDefaultActive;

    Picture moveUp;
    Picture moveDown;
    Picture moveToTop;
    Picture moveToBottom;

    Picture noThumbnail;
    Picture play;
    Picture verified;
    Picture dragged; // the drag image of a camera without a thumbnail

    // By the name of a camera model on the local network.
    std::map<QString, Picture> models;

    void load();
};

extern SharedPictures g_sharedPictures;

// The layouts of the video wall: the standard ones (GlobalObj::standardLayouts), and three that the user designs.
enum SPLIT_SCREEN_MODE : std::int32_t {
    SPLIT_SCREEN_1 = 1,
    SPLIT_SCREEN_4 = 2,
    SPLIT_SCREEN_9 = 3,
    SPLIT_SCREEN_16 = 4,
    SPLIT_SCREEN_CUSTOM_FIRST = 201,
    SPLIT_SCREEN_CUSTOM_LAST = 203,
};

struct SplitScreen
{
    std::int32_t windowCount = 0;
    std::int32_t rows = 0;
    std::int32_t columns = 0;
    QString name;
};

extern std::map<SPLIT_SCREEN_MODE, SplitScreen> g_splitScreens;

// main calls this before the application object is destroyed.
void releaseSharedObjects();
