#pragma once

#include "app/startup/DoubleClickFilter.h"
#include "app/startup/LogLevels.h"
#include "widgets/frames/WgtModalBase.h"

#include <QApplication>
#include <QPointer>

class QvTip;
class WgtUpdateManager;

// The application object. Its constructor prepares what widgets need (language, look, meta types); Initialize()
// starts the core. It also owns the update window and the tip that the network is down.
class QvApplication : public QApplication
{
    Q_OBJECT

public:
    QvApplication(int &argc, char **argv);
    ~QvApplication() override;

    // Starts the core, which needs no network for that.
    void Initialize();

    // Looks for the services, and returns whether it has found them. Somebody may sign in meanwhile.
    bool connectToServices();

public slots:
    void InitializeConnect();
    void openOnDesktop(const QUrl &url);
    void slotShowCheckUpdateWnd();
    void slotUpdateProgress(double dlProgress);
    void slotShowNetworkNotConnectTip();

private:
    static void registerMetaTypes();
    WgtUpdateManager *updateManager(); // creates the window if there is none
    void startUpdateCheck();
    void showUpdateWindow();

    DoubleClickFilter m_doubleClickFilter;
    LogLevels m_logLevels;
    // The main window may be their parent, and then delete them first.
    QPointer<WgtModalBase<WgtUpdateManager>> m_updateWindow;
    QPointer<QvTip> m_networkTip;
};
