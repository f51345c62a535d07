/*
 * Drives the settings window against a test service and gives the cases short ways to prepare,
 * operate and inspect it. State goes in through `storeAttributes` and `storeChannel`, and comes
 * back through `attribute` and `channel`. In between, `open` or `select` sets `page`, which the
 * lookups and clicks search, so one of them has to run first. The helpers that press something
 * return the toasts it caused, which works for saves because these finish before the click
 * returns.
 */
#pragma once

#include "core/managers/MgrDevThumbnail.h"
#include "core/tests/SessionTest.h"
#include "pages/aisettings/common/ZoneCanvas.h"
#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/WgtButtonSwitch.h"
#include "pages/devicesettings/WgtSettingsMain.h"
#include "widgets/controls/SwitchButton.h"
#include "widgets/tests/Toasts.h"

#include <QAbstractButton>
#include <QApplication>
#include <QStackedWidget>
#include <QTimer>

// The settings window with two cameras of each family, whose snapshots are 1920 x 1080.
class DetectionTest : public SessionTest
{
protected:
    static constexpr char attributesPath[] = "pavro/sig/profile/saveJsonSettings";
    static constexpr char documentPath[] = "dcs/device/setConfig";
    const QString saved = "successfully to save", failed = "Failed to save. Please try again later";
    const QString own = "WW24011105", otherOwn = "WW24011101", jx = "WW24012104", otherJx = "WW24011107";

    DetectionTest()
    {
        data->GetMgrDevThumbnail()->stop(); // it would replace the snapshots
        for (const QString &id : {own, otherOwn, jx, otherJx}) {
            const bool isOwn = id == own || id == otherOwn;
            device(id)->type = isOwn ? DEVICE_FACTORY_OWN : DEVICE_FACTORY_JX;
            // For example, "WW24011105" gets the serial number "SN11105", while the other family
            // uses its id unchanged.
            device(id)->serialNo = isOwn ? "SN" + id.right(5) : id;
            device(id)->dcsUrl = QString::fromStdString(service.url());
            if (isOwn)
                device(id)->setDeviceToken(service.openSession().c_str());
            setSnapshotSize(id, {1920, 1080});
        }
        // Gives the second camera of this family the same abilities as the first.
        change(otherJx, {{"abilities", stored(jx)["abilities"]}});
    }

    static void setSnapshotSize(const QString &id, QSize size)
    {
        // A new pixmap has undefined contents, so it is filled. Its size is what matters: it sets
        // the scale between pixels and the device range.
        QPixmap snapshot(size);
        snapshot.fill(Qt::gray);
        device(id)->thumbnail = snapshot;
    }

    // The brackets make a document of any JSON value, also of a bare number, string or null. Text
    // that does not parse gives an undefined value, which equals no stored one.
    static QJsonValue json(const QString &text) { return QJsonDocument::fromJson(("[" + text + "]").toUtf8())[0]; }
    QJsonValue stored(const QString &id) const { return json(service.storedCamera(id.toStdString()).c_str()); }
    // Reads `own` whatever camera is open, just as `channel` reads `jx`. A loop over both cameras
    // has to check each in its own place.
    QJsonValue attribute(int id) const { return stored(own)["attributes"][QString::number(id)]; }
    QJsonValue channel() const { return stored(jx)["configuration"]["channels"]["0"]; }

    void change(const QString &id, const QJsonObject &patch)
    {
        service.changeCamera(id.toStdString(), QJsonDocument(patch).toJson().toStdString());
    }

    // Takes the members without the outer braces, such as `"1057":{"value":1}`.
    void storeAttributes(const QString &members) { change(own, {{"attributes", json("{" + members + "}")}}); }

    void storeChannel(const QString &members)
    {
        change(jx, {{"configuration", json(R"({"channels":{"0":{)" + members + "}}}")}});
    }

    void open(const QString &id, SettingsPage index)
    {
        // The device has to be set before the page is selected, because the page is filled for the
        // current one.
        window.setDevice(id.toStdString(), {}, device(id)->getToken().toStdString());
        window.ShowSetting();
        select(index);
    }

    void select(SettingsPage index)
    {
        window.slotSwitchButton(index);
        // Has to follow each change of page, since pages share object names and the lookups would
        // otherwise find the widgets of the previous one. Changing only the device leaves `page`
        // as it is.
        page = window.findChild<QStackedWidget *>("stgWgt_Main")->currentWidget();
    }

    template <class Widget = QAbstractButton>
    Widget &the(const char *name = nullptr) const
    {
        // Without a name this finds the first widget of the type. A missing widget throws, which
        // fails the case with the name in the message instead of crashing on a null pointer.
        Widget *widget = page->findChild<Widget *>(name);
        if (!widget)
            throw std::runtime_error(std::string("the page has no ") + (name ? name : typeid(Widget).name()));
        return *widget;
    }

    ZoneCanvas &canvas() const { return the<ZoneCanvas>(); }
    SwitchButton &functionSwitch() const
    {
        // The named switch comes first, so that a page with several switches gives the right one.
        auto *found = page->findChild<SwitchButton *>("pBtn_AlertOpen");
        return found ? *found : the<SwitchButton>();
    }

    // These return the toasts that the action brings up, joined by "|".
    QString toastsOf(const std::function<void()> &action)
    {
        // Discards toasts from earlier actions, which would otherwise be joined to the result.
        toasts.take();
        action();
        return toasts.take().join('|');
    }

    QString click(const char *button = "m_pBtnSave")
    {
        return toastsOf([&] { the(button).click(); });
    }

    QString flipSwitch()
    {
        return toastsOf([&] { QTest::mouseClick(&functionSwitch(), Qt::LeftButton); });
    }

    // Presses `answer` in the modal window that the button opens. Returns whether there was one.
    bool clickAndAnswer(const char *button, const char *answer = "pBtn_Confirm")
    {
        bool wasAsked = false;
        QTimer timer;
        // The click does not return while a modal window is open, so the answer has to come from a
        // timer that runs in that window's event loop. It repeats until the click returns and so
        // answers a following window too.
        timer.callOnTimeout([&] {
            if (QWidget *dialog = QApplication::activeModalWidget()) {
                wasAsked = true;
                auto *choice = dialog->findChild<QAbstractButton *>(answer);
                // If the expected button is missing, the window is closed, as the case would hang
                // otherwise. The cast gives both branches the type void.
                choice ? choice->click() : void(dialog->close());
            }
        });
        timer.start(1);
        the(button).click();
        return wasAsked;
    }

    // In the snapshot's pixels.
    void addZone(const QVector<QPointF> &corners, ZoneType type = DetectionZone)
    {
        // Puts the zone into the scene without the drawing tool, so cases can use corners outside
        // the picture. The scene takes over the item.
        auto *zone = new Fennick::GraphicsPolygonItem;
        zone->setOperationItemType(type);
        zone->parsePoints(corners);
        canvas().getScene()->addItem(zone);
    }

    void replaceZone(const QVector<QPointF> &corners)
    {
        // Removes floors and zones of the other type as well.
        canvas().getScene()->clear();
        addZone(corners);
    }

    // On 1920 x 1080 the first is the second, and the third is not on whole pixels.
    const QVector<QPointF> square{{192, 108}, {960, 108}, {960, 540}, {192, 540}};
    // For example, pixel 192 of 1920 and pixel 108 of 1080 are both a tenth of the picture, hence
    // 1000 of 10000.
    const QJsonValue squareZones = json(R"([{"areaId":0,"point":[{"pointId":0,"x":1000,"y":1000},
        {"pointId":1,"x":5000,"y":1000},{"pointId":2,"x":5000,"y":5000},{"pointId":3,"x":1000,"y":5000}]}])");
    // These corners reveal rounding: 17 lies at 1.836 of 1080 pixels, and taking it as pixel 2
    // would bring back 18 or 19.
    const QString oddPoints = R"([{"pointId":0,"x":3333,"y":17},{"pointId":1,"x":9871,"y":1234},
        {"pointId":2,"x":7777,"y":9999},{"pointId":3,"x":1,"y":6661}])";
    // The same corners in the form of the attribute, with strings for numbers.
    const QString oddRegion = R"({"regionList":[{"x":"3333","y":"17","id":"0"},{"x":"9871","y":"1234","id":"1"},
        {"x":"7777","y":"9999","id":"2"},{"x":"1","y":"6661","id":"3"}]})";

    // The order matters: the toasts are watched on the window, so it has to be built before them
    // and destroyed after them.
    WgtSettingsMain window{nullptr};
    Toasts toasts{&window};
    // Belongs to the window and is null until a page has been selected.
    QWidget *page = nullptr;
};
