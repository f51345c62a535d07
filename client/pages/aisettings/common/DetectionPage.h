#pragma once

#include "pages/aisettings/common/Drawing.h"

#include <QSharedPointer>
#include <QWidget>

#include <functional>
#include <optional>
#include <string>

class DeviceInfo;
class QAbstractButton;
class QButtonGroup;
class QFormLayout;
class QHBoxLayout;
class QLabel;
class QPushButton;
class QStackedWidget;
class SwitchButton;
class ZoneCanvas;

// What the detection pages of the settings window share: a row with tabs and the function's switch, a canvas with the
// camera's snapshot, and a save button. One page serves one camera after another, so it waits only through request()
// and confirm(), which report when the camera has changed meanwhile.
class DetectionPage : public QWidget
{
    Q_OBJECT

public:
    // Another id returns the page to its initial state, without sending anything.
    void setDevice(const std::string &deviceId, const std::string &deviceToken);

    // Asks for a new snapshot, shows the current one and draws the stored shapes over it. Unsaved shapes are lost, but
    // not while they are being saved.
    virtual void refreshPicture();

signals:
    // The switch has moved, whether by the operator or by the page.
    void signalSwitchShown(bool on);

public slots:
    void OnSwitchTabWidget(QAbstractButton *button);
    void OnChangedStatus(bool on);

protected:
    enum TabKind {
        ZoneTab,  // a column of buttons beside the canvas
        LabelTab, // the same, without the tip on drawing zones
        FormTab   // fills the page
    };

    DetectionPage(const char *name, const char *tabBarName, QWidget *parent);

    virtual void resetSettings() = 0;
    virtual Drawing storedDrawing() const = 0;

    // The operator has moved the switch.
    virtual void switchFunction(bool /*on*/) {}

    // Building the page. Tabs are numbered in the order in which they are added.
    void addSwitch(const char *labelName, const QString &label, const char *switchName = "m_pBtnSwitchFunction");
    void addTab(const char *name, const QString &text, QWidget *page, TabKind kind);
    QPushButton *addSaveRow(bool showsTip);
    QPushButton *makeSaveButton(const char *name);
    static QWidget *makeToolColumn(const char *name, const QList<QWidget *> &tools);
    static QFormLayout *makeForm(const char *name);
    void lockDuringRequests(QWidget *fields); // for fields that are reloaded after a save
    static QLabel *makeHint(const char *name, const QString &text);
    static QHBoxLayout *leftAligned(const QList<QWidget *> &widgets, int spacing = 16);

    QSharedPointer<DeviceInfo> device() const;
    QString deviceId() const { return QString::fromStdString(m_strDeviceId); }
    ZoneCanvas *canvas() const { return m_canvas; }
    QAbstractButton *tab(int index) const;
    void showTab(int index);

    bool isSwitchOn() const;
    void showSwitch(bool on); // sends nothing

    // Runs `send` with the switch and the save buttons disabled, and returns its status. Empty when the page has been
    // deleted or shows another camera afterwards: the caller must then return at once, and `send` must not use the
    // page after it has waited.
    std::optional<int> load(const std::function<int()> &send);

    // The same for a save. When it fails, the operator learns of it even if the page shows another camera.
    std::optional<int> request(const std::function<int()> &send);

    // Sends the switch's new state. After a failure it says so and moves the switch back. Returns whether it was saved.
    bool requestSwitch(bool on, const std::function<int()> &send);

    // The same, and reports the change to the platform under `macId`.
    bool requestAnnouncedSwitch(bool on, const QString &macId, const std::function<int()> &send);

    // False as well when the page has been deleted or shows another camera.
    bool confirm(const QString &question);

    // These ask before they remove anything. The first returns whether there is no such zone any more.
    bool removeZonesToRedraw(ZoneType type);
    void deleteSelection();

    void showSaveResult(bool saved);
    void reportFormerCamera(const std::string &deviceId); // not all of its settings have been saved
    void warnOfAreaOutOfRange();
    void warnOfZonesBeyondPicture();
    void warnOfUndeletedArea(); // attributes have no way to say "no area"

    bool eventFilter(QObject *watched, QEvent *event) override;

    std::string m_strDeviceId;
    std::string m_strDeviceToken;

private:
    void updateShade();
    void setWaiting(int change);
    void showNewSnapshot(const QString &id);

    QButtonGroup *const m_tabGroup;
    QWidget *const m_tabBar;
    QWidget *const m_operateArea;
    QStackedWidget *const m_stack;
    ZoneCanvas *const m_canvas;
    QHBoxLayout *m_header;
    SwitchButton *m_switch = nullptr;
    QLabel *m_tip = nullptr; // null unless it is ever shown
    QVector<TabKind> m_tabKinds;
    QList<QWidget *> m_shades;
    QList<QWidget *> m_lockedByRequests; // the controls that start one, and fields
    int m_pendingRequests = 0;
    bool m_awaitsSnapshot = false;
    bool m_isSaving = false; // the settings of the shown camera are being saved
    bool m_bIgnoreSwitchSignal = false;
};
