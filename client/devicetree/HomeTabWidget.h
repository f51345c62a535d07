#pragma once

#include <QElapsedTimer>
#include <QWidget>

class QAbstractButton;
class QButtonGroup;
class QStackedWidget;
class WgtPollingTask;
class WgtSelectOrganization;

// The left-hand panel of the video page: the organisation tree, polling tasks, followed cameras and play history as
// tabs. It reports which tabs the operator visits, and for how long.
class HomeTabWidget : public QWidget
{
    Q_OBJECT

public:
    // Advances the sign-in progress and handles events for a moment, so that the progress is seen.
    explicit HomeTabWidget(QWidget *parent = nullptr);

    void SwitchOrgMenu();
    QSize sizeHint() const override { return {298, 870}; }

signals:
    void signalDeviceNodeDoubleCllick(QString deviceId, QString deviceName);
    void signalStoreNodeDoubleClick(QString orgId, QString orgName);

public slots:
    void OnSwitchTabWidget(QAbstractButton *button);
    void OnSwitchHomeMenu(int menu, int page);

private:
    enum Page { OrganisationPage, FollowPage, HistoryPage, PollingPage };

    void _InitializeWidget();
    void _InitializeConnect();
    QAbstractButton *addTab(Page page, const char *name, const QString &text);

    QWidget *const m_titleBar;
    QButtonGroup *const m_tabs; // a button's id is its page
    QStackedWidget *const m_stack;
    WgtSelectOrganization *const m_organisation;
    WgtPollingTask *const m_polling;
    int m_lastPage = OrganisationPage;
    QElapsedTimer m_timeOnPage;
};
