#include <QSemaphore>

#include <linux/futex.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <climits>

static_assert(QT_VERSION_MAJOR == 5 && sizeof(quintptr) == 8, "the layout of a semaphore is Qt's own");

// Replaces Qt's function in the whole program, as this library is loaded before Qt's. In Qt 5.15 a thread that has
// released its tokens clears a bit of the semaphore afterwards. By then the waiting thread may have taken the tokens
// and returned, so that the bit belongs to another variable. Qt Gui converts large pictures that way, with a semaphore
// on the stack, which now and then ended the client with "stack smashing detected". Here one step does both.
//
// `u` counts the tokens in its low half, and the tokens and waiting threads in its high half. The highest bit says that
// a thread waits for several tokens; such threads sleep on the high half, the others on the low one.
void QSemaphore::release(int count)
{
    constexpr quint64 severalAwaited = quint64(1) << 63;
    const quint64 tokens = quint64(count) << 32 | quint32(count);
    quintptr before = u.loadRelaxed();
    while (!u.testAndSetRelease(before, (before + tokens) & ~severalAwaited, before)) {
    }
    if (before >> 32 == 0)
        return;
    // The kernel only compares the addresses, so the semaphore may be gone.
    auto *const halves = reinterpret_cast<quint32 *>(&u);
    syscall(SYS_futex, &halves[0], FUTEX_WAKE_PRIVATE, count, nullptr, nullptr, 0);
    syscall(SYS_futex, &halves[1], FUTEX_WAKE_PRIVATE, INT_MAX, nullptr, nullptr, 0);
}
