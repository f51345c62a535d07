#include "guide/Stop.h"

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
        addEntry(0, "rename", "Rename", WgtPopupBtnPositon::First);
        addEntry(1, "history", "Open the recordings of this camera", WgtPopupBtnPositon::Middle);
        addEntry(2, "share", "Share", WgtPopupBtnPositon::Middle);
        addEntry(3, "remove", "Remove from favourites", WgtPopupBtnPositon::Last);
        m_menu[2]->setEnableVisible(false);
        setDropShadowEffect(shadow);
        resize(resizeMenuSize(5, 0) + QSize(2 * shadow, 2 * shadow));
        move(400, 300);
    }

    QString chosen;

private:
    void addEntry(int index, const char *name, const char *text, WgtPopupBtnPositon position)
    {
        auto *entry = new WgtPopupButton(this, text, {}, position, 5);
        entry->setObjectName(name);
        connect(entry, &QPushButton::clicked, this, [=] { chosen = text; });
        pushSubMenu(entry, index);
    }
};

void chooseEntry(tour::Person &person)
{
    person.step("it opens");
    person.see("remove");

    person.step("an entry is chosen");
    person.click("history");
    const auto chosen = [](PopupBaseFeature &menu) { return static_cast<Menu &>(menu).chosen; };
    EXPECT_EQ(person.ask<PopupBaseFeature>("PopupBaseFeature", chosen), "Open the recordings of this camera");
}

} // namespace

static const tour::Stop popupMenu(
    "PopupMenu", [] { return new Menu; }, chooseEntry);
