#include "support/DeviceTree.h"
#include "support/QrCode.h"
#include "support/WholeClient.h"

#include <QApplication>

namespace {

// What a camera does with the text of the code, and again with the password in it.
QByteArray unscramble(QByteArray text)
{
    const int offset = text.isEmpty() ? 0 : text.back() - 33;
    text.chop(1);
    for (int i = 0; i < text.size(); ++i) {
        for (char plain = 33; plain < 127; ++plain) {
            const int shifted = plain + text.size() * text.size() + i * offset;
            if ((shifted <= 126 ? shifted : (shifted - 126) % 94 + 33) == text.at(i)) {
                text[i] = plain;
                break;
            }
        }
    }
    return text;
}

void provision(tour::Person &person)
{
    tour::signIn(person);
    person.step("the menu of a branch");
    person.click(tour::row(person, "treeView_SelectOrg", "110"), Qt::RightButton);
    person.see("pBtn_WifiProvisioning");

    person.step("the password is missing");
    person.click("pBtn_WifiProvisioning");
    person.click("lEdt_Name");
    person.type("Shop net");
    person.click("pBtn_GenerateQRCode");
    person.see("lab_ErrorDesc");

    person.step("the code holds name and password");
    person.click("lEdt_Password");
    person.type("pass word1"); // the space is not accepted
    person.click("pBtn_GenerateQRCode");
    person.see("lab_QRCode");
    person.settle();
    const QList<QByteArray> lines = unscramble(tour::readQrCode(person.screenshot())).split('\n');
    EXPECT_EQ(lines.value(3), "Shop net");
    EXPECT_EQ(unscramble(lines.value(4)), "password1");

    person.step("the code is closed");
    person.click("QvDlgQRCode/pBtn_Close");
    person.waitUntil("no dialog is left", [] { return !QApplication::activeModalWidget(); });
}

} // namespace

static const tour::TestCase wifi("WifiProvisioning", provision);
