#pragma once

#include <TestDesktop/Export.h>

#include <QList>
#include <QObject>
#include <QProcess>

namespace testbed {

// A desktop with a session bus of its own, for tests of what keeps the screen on. It must exist before the test's
// process connects to the session bus. Throws std::runtime_error when the bus does not start.
class TESTDESKTOP_API Desktop : public QObject
{
    Q_OBJECT
    Q_CLASSINFO("D-Bus Interface", "org.freedesktop.ScreenSaver")

public:
    Desktop();
    ~Desktop() override;

    QList<uint> inhibitions; // those that have not ended
    QString lastProgram, lastReason;
    uint lastCookie = 0;

public slots: // for the programs on the bus
    uint Inhibit(const QString &program, const QString &reason);
    void UnInhibit(uint cookie);

private:
    QProcess m_bus;
};

} // namespace testbed
