/*
 * Opens the Wi-Fi dialog from a branch's menu, first without a password, then reads the resulting
 * QR code off a screenshot and unscrambles it to check name and password.
 */
#include "support/DeviceTree.h"
#include "support/QrCode.h"
#include "support/WholeClient.h"

#include <core/QvCore.h>

#include <QApplication>

namespace {

// What a camera does with the text of the code, and again with the password in it.
QByteArray unscramble(QByteArray text)
{
    // The last character carries the step between neighbouring positions and is cut off before the
    // length is used.
    const int offset = text.isEmpty() ? 0 : text.back() - 33;
    text.chop(1);
    for (int i = 0; i < text.size(); ++i) {
        for (char plain = 33; plain < 127; ++plain) {
            // With 3 characters left, position 0 is shifted by 9: 125 becomes 134, which wraps to
            // (134 - 126) % 94 + 33 = 41. Spaces and line breaks match no candidate and stay as
            // they are, so the result can be split into lines.
            const int shifted = plain + text.size() * text.size() + i * offset;
            if ((shifted <= 126 ? shifted : (shifted - 126) % 94 + 33) == text.at(i)) {
                text[i] = plain;
                break;
            }
        }
    }
    return text;
}

void provision(tour::User &user)
{
    tour::signIn(user);
    user.step("the menu of a branch");
    user.click(tour::row(user, "treeView_SelectOrg", "110"), Qt::RightButton);
    user.waitFor("pBtn_WifiProvisioning");

    user.step("the password is missing");
    user.click("pBtn_WifiProvisioning");
    user.click("lEdt_Name");
    user.type("Shop net");
    user.click("pBtn_GenerateQRCode");
    user.waitFor("lab_ErrorDesc");

    user.step("the code holds name and password");
    user.click("lEdt_Password");
    user.type("pass word1"); // the space is not accepted
    user.click("pBtn_GenerateQRCode");
    user.waitFor("lab_QRCode");
    user.settle();
    const QList<QByteArray> lines = unscramble(tour::readQrCode(user.screenshot())).split('\n');
    EXPECT_EQ(lines.value(3), "Shop net");
    // The password is scrambled on its own before the whole text is, hence the second pass.
    EXPECT_EQ(unscramble(lines.value(4)), "password1");

    user.step("it locks no alarm, and makes way for the video of one");
    const auto modality = [](QWidget &code) { return code.window()->windowModality(); };
    EXPECT_EQ(user.withWidget<QWidget>("QvDlgQRCode", modality), Qt::WindowModal);
    tour::inGui([] { emit QvCore::Instance()->signalStartPreview("WW24011101", {}); });
    user.waitUntil("no dialog is left", [] { return !QApplication::activeModalWidget(); });
}

} // namespace

static const tour::TestCase wifi("WifiProvisioning", provision);
