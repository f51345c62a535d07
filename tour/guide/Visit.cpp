#include "guide/Visit.h"

#include "guide/Pictures.h"

#include <QWindow>

#include <iostream>

namespace tour {

Visit::Visit(const Stop &stop, Language language) : m_stop(stop), m_language(language) {}

void Visit::TestBody()
{
    removeOldPictures();
    try {
        open();
        m_stop.use(m_person);
        m_person.finishStep();
    } catch (const Surprise &surprise) {
        ADD_FAILURE() << surprise.what();
    } catch (const StepFailed &) {
        // The failure has been told.
    }
    close();
}

void Visit::open()
{
    inGui([&] {
        speak(m_language);
        m_window = m_stop.open();
        m_window->show();
    });
    m_person.waitUntil("the window opens", [&] { return m_window && m_window->windowHandle()->isExposed(); });
}

void Visit::close()
{
    inGui([&] { delete m_window.data(); });
}

void FailurePicture::OnTestPartResult(const testing::TestPartResult &result)
{
    const testing::TestInfo *visit = testing::UnitTest::GetInstance()->current_test_info();
    if (!result.failed() || !visit || visit->result()->total_part_count() > 1)
        return;
    Seat seat;
    std::cout << "The screen at that moment: " << qPrintable(savePicture(seat.look(seat.screen()), "FAILED"))
              << std::endl;
}

} // namespace tour
