/*
 * Builds a popup menu of four entries, one of them hidden, and checks that a click on an entry is
 * reported. Each entry's click handler stores its name in the menu, where the script reads it.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <Fennick/PopupBaseFeature.h>
#include <Fennick/WgtPopupButton.h>

using namespace Fennick;

namespace {

constexpr int shadow = 10;

class Menu : public PopupBaseFeature
{
public:
    Menu()
    {
        addEntry(0, "rename", tour::say("Rename", "重命名"), WgtPopupBtnPositon::First);
        addEntry(1, "history", tour::say("Open the recordings of this camera", "打开此摄像机的录像"),
                 WgtPopupBtnPositon::Middle);
        addEntry(2, "share", tour::say("Share", "分享"), WgtPopupBtnPositon::Middle);
        addEntry(3, "remove", tour::say("Remove from favourites", "取消收藏"), WgtPopupBtnPositon::Last);
        // The index is the one given to addEntry, so this is "share". The entries must have been
        // added before.
        m_menu[2]->setEnableVisible(false);
        setDropShadowEffect(shadow);
        // The shadow needs 10 pixels on every side, so the menu grows by 20 in both directions.
        resize(resizeMenuSize(5, 0) + QSize(2 * shadow, 2 * shadow));
        move(400, 300);
    }

    // Empty until an entry is clicked.
    QString chosen;

private:
    void addEntry(int index, const char *name, const QString &text, WgtPopupBtnPositon position)
    {
        auto *entry = new WgtPopupButton(this, text, {}, position, 5);
        entry->setObjectName(name);
        // The copied pointer stays valid because the names are string literals.
        connect(entry, &QPushButton::clicked, this, [=] { chosen = name; });
        pushSubMenu(entry, index);
    }
};

void chooseEntry(tour::User &user)
{
    user.step("it opens");
    user.waitFor("remove");

    user.step("an entry is chosen");
    user.click("history");
    // Menu declares no meta-object of its own, so it is looked up as its base class and cast back.
    const auto chosen = [](PopupBaseFeature &menu) { return static_cast<Menu &>(menu).chosen; };
    EXPECT_EQ(user.withWidget<PopupBaseFeature>("PopupBaseFeature", chosen), "history");
}

} // namespace

static const tour::TestCase popupMenu(
    "PopupMenu", [] { return new Menu; }, chooseEntry);
