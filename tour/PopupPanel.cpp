/*
 * Shows a popup panel with a name field in its centre, types into the field and confirms. The
 * confirm signal makes the field read-only, which is how the script can tell that it arrived.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <Fennick/WgtPopupTopBottom.h>

#include <QLabel>
#include <QLineEdit>
#include <QVBoxLayout>

using Fennick::WgtPopupTopBottom;

namespace {

QWidget *openPanel()
{
    auto *panel = new WgtPopupTopBottom;
    // As the client's modal frames show it.
    panel->setWindowFlags(Qt::Dialog | Qt::FramelessWindowHint);
    panel->setAttribute(Qt::WA_TranslucentBackground);
    panel->setWgtTitleText(tour::say("Rename the camera", "重命名摄像机"));
    // The page is created inside the panel's own container and handed over once its layout is
    // complete.
    auto *page = new QWidget(panel->getCenterParentWgt());
    auto *name = new QLineEdit("Kestrel Yard");
    name->setObjectName("name");
    name->setFixedHeight(32);
    auto *layout = new QVBoxLayout(page);
    layout->setContentsMargins(0, 16, 0, 0);
    layout->addWidget(new QLabel(tour::say("Name", "名称")));
    layout->addWidget(name);
    panel->setCenterWgt(page);
    panel->setWgtSize({400, 220});
    QObject::connect(panel, &WgtPopupTopBottom::signalConfirm, name, [name] { name->setReadOnly(true); });
    return panel;
}

void confirm(tour::User &user)
{
    user.step("it opens");
    user.waitFor("pBtn_add_Confirm");

    user.step("a name is typed and confirmed");
    user.click("name");
    user.type(" 3");
    user.click("pBtn_add_Confirm");
    user.withWidget<QLineEdit>("name", [](QLineEdit &name) {
        // The old text followed by " 3" shows that the click left the cursor at the end.
        EXPECT_EQ(name.text(), "Kestrel Yard 3");
        EXPECT_TRUE(name.isReadOnly());
    });

    user.step("the mouse lies on the close button");
    user.moveTo("pBtn_Close");
}

} // namespace

static const tour::TestCase popupPanel("PopupPanel", openPanel, confirm);
