#pragma once

#include <QWidget>

class QButtonGroup;
class QLabel;

// The id of a selector button, and the index of its page in the settings window.
enum SettingsPage {
    AllSettingsPages = -1,
    BasicPage,
    OsdPage,
    ThrownObjectPage,
    HighThrowPage, // thrown objects, second generation
    EbikePage,
    KitchenPage,
    CloudKitchenPage,
    PassengerFlowPage,
    AlertPage,
    StoragePage // the memory card
};

// The row of buttons with which the operator picks a page of the settings window.
class WgtButtonSwitch : public QWidget
{
    Q_OBJECT

public:
    explicit WgtButtonSwitch(QWidget *parent = nullptr);

    void setButtonVisible(bool visible, int buttonId); // a SettingsPage; other ids are ignored
    void resetToFirst();
    void showLoading(bool isLoading); // more buttons may follow

signals:
    void signalSwitchButton(int aButtonId); // after a click only

private:
    QButtonGroup *const m_pButtonGroup;
    QLabel *const m_loading;
};
