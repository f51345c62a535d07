/*
 * Runs one stop as a test. Without a running client, a stop that needs one is handed to a child
 * process that runs the same test; otherwise the stop is used from this thread, with its window
 * made on the GUI thread. A surprise ends the visit as a test failure.
 */
#include "guide/Visit.h"

#include "guide/Pictures.h"
#include "guide/WholeClient.h"

#include <QCoreApplication>
#include <QProcess>
#include <QWindow>

#include <iostream>

namespace tour {

Visit::Visit(const Stop &stop, Language language) : m_stop(stop), m_language(language) {}

void Visit::TestBody()
{
    // Only a process without the client starts the child, whose exit code then decides; where the
    // client runs, the visit goes on below.
    if (m_stop.needsClient() && !isClientRunning()) {
        const QString filter = QString("--gtest_filter=%1.%2").arg(m_stop.name, nameOf(m_language));
        EXPECT_EQ(QProcess::execute(VIRTUAL_DESKTOP, {QCoreApplication::applicationFilePath(), filter}), 0);
        return;
    }

    startPictures(m_stop.name, nameOf(m_language));
    try {
        if (!m_stop.needsClient())
            open();
        m_stop.use(m_person);
        m_person.finishStep();
    } catch (const Surprise &surprise) {
        ADD_FAILURE() << surprise.what();
    } catch (const StepFailed &) {
        // The failure has already been reported.
    }
    // After a failure a dialog may still be open, and its code would use the deleted window.
    if (!HasFailure())
        inGui([&] { delete m_window.data(); });
}

void Visit::open()
{
    inGui([&] {
        speak(m_language);
        m_window = m_stop.open();
        m_window->show();
    });
    // The pointer is checked first, as it turns null when the window is deleted.
    m_person.waitUntil("the window opens", [&] { return m_window && m_window->windowHandle()->isExposed(); });
    m_person.settle();
}

void FailurePicture::OnTestStart(const testing::TestInfo &)
{
    m_taken = false;
}

void FailurePicture::OnTestPartResult(const testing::TestPartResult &result)
{
    if (!result.failed() || m_taken)
        return;
    // Set before the picture is taken, so a failure in doing so does not ask for another.
    m_taken = true;
    Seat seat;
    std::cout << "The screen at that moment: " << qPrintable(savePicture(seat.look(seat.screen()), "FAILED"))
              << std::endl;
}

} // namespace tour
