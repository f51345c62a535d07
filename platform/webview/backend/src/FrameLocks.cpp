// When a frame is ready, the engine's compositor locks the frame and then, to request an update, the view that shows
// it. The GUI thread locks them in the opposite order when it paints the view. If it does so just then, as it may when
// a page opens, both wait for each other for ever.
//
// Qt WebEngine 5.15.13 has this fault in its drawing without OpenGL, which the client uses. Only the build of Debian 12
// for x86-64 is corrected, since the places in its code are known; others stay as they are. FrameLocksTest fails with
// an engine that has the fault.

#include "FrameLocks.h"

#include <QByteArray>
#include <QMutex>

#include <cstdint>
#include <cstring>
#include <utility>

#include <link.h>
#include <sys/mman.h>
#include <unistd.h>

namespace webview {

namespace {

using Address = std::uintptr_t;

// As `readelf --notes libQt5WebEngineCore.so.5` prints it, and addresses in that build. While FrameLocksTest stands
// still, the compositor's stack shows the second call, and the function that has made the first one.
constexpr char buildId[] = "52a72f6ff822a4137adf0188e832c85108c35550";
constexpr Address lockImport = 0x7d0bbb0;     // the pointer through which the engine calls QMutex::lock()
constexpr Address frameLockReturn = 0xa0e12f; // where the compositor's first call returns to
constexpr Address viewLockReturn = 0xa0d386;  // and its second one

Address engineStart = 0;

int findEngine(dl_phdr_info *library, std::size_t, void *)
{
    if (!strstr(library->dlpi_name, "libQt5WebEngineCore.so"))
        return 0;
    for (int i = 0; i < library->dlpi_phnum; ++i) {
        const ElfW(Phdr) &segment = library->dlpi_phdr[i];
        if (segment.p_type != PT_NOTE)
            continue;
        const auto *notes = reinterpret_cast<const char *>(library->dlpi_addr + segment.p_vaddr);
        if (QByteArray::fromRawData(notes, int(segment.p_memsz)).contains(QByteArray::fromHex(buildId)))
            engineStart = library->dlpi_addr;
    }
    return 1; // ends the search
}

// The engine calls this in place of QMutex::lock(). The compositor has finished with the frame when it locks the view.
// So it can release the frame first, and lock both in the GUI thread's order.
void lockInOrder(QMutex *mutex)
{
    static thread_local QMutex *lockedFrame = nullptr;
    const Address caller = reinterpret_cast<Address>(__builtin_return_address(0)) - engineStart;
    QMutex *const frame = caller == viewLockReturn ? std::exchange(lockedFrame, nullptr) : nullptr;
    if (frame)
        frame->unlock();
    mutex->lock();
    if (frame)
        frame->lock();
    if (caller == frameLockReturn)
        lockedFrame = mutex;
}

} // namespace

void correctFrameLocks()
{
    dl_iterate_phdr(findEngine, nullptr);
    if (!engineStart)
        return;
    // The table of imports is read-only once the library is loaded.
    const Address import = engineStart + lockImport;
    const Address pageSize = Address(getpagesize());
    void *const page = reinterpret_cast<void *>(import / pageSize * pageSize);
    if (mprotect(page, pageSize, PROT_READ | PROT_WRITE) != 0)
        return;
    *reinterpret_cast<void (**)(QMutex *)>(import) = lockInOrder;
    mprotect(page, pageSize, PROT_READ);
}

} // namespace webview
