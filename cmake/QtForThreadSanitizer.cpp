// Debian's Qt is not instrumented, so ThreadSanitizer cannot see how Qt passes data between threads and would report
// every hand-over as a race. In the tsan preset the test programs interpose Qt's functions and annotate them.

#if defined(QT_CORE_LIB)

#include <QCoreApplication>
#include <QFutureInterface>
#include <QMutex>
#include <QSemaphore>
#include <QThread>
#include <QThreadPool>
#include <QTimer>

#include <private/qobject_p.h>

#include <dlfcn.h>
#include <sanitizer/tsan_interface.h>

#include <atomic>
#include <string_view>

extern "C" {
void __tsan_read8(void *address);
void __tsan_write8(void *address);
}

namespace {

// Passes the object as the first argument, as the platform's C++ ABI does for member functions.
// Argument and result types must match Qt's function exactly, since the cast hides a mismatch from
// the compiler.
template <typename Result = void, typename... Arguments>
Result callQt(void *function, Arguments... arguments)
{
    return reinterpret_cast<Result (*)(Arguments...)>(function)(arguments...);
}

// RTLD_NEXT skips this program's own definition, without which each wrapper would call itself
// endlessly. The name encodes the parameter types, so one that does not fit gives null, and
// calling that crashes.
void *inQt(const char *mangledName)
{
    return dlsym(RTLD_NEXT, mangledName);
}

// What the sanitizer synchronises on in place of a Qt object, which may be gone when the data arrives. Two objects with
// the same mark can hide a race, but never invent one.
char *markOf(const void *object)
{
    // Dropping the low 4 bits gives objects that are 16 bytes apart neighbouring marks. Addresses
    // 16 MiB apart share one: 0x10 and 0x1000010 both give index 1.
    static char marks[1 << 20];
    return &marks[(quintptr(object) >> 4) % sizeof marks];
}

// Events that do not name their sender carry its mark.
constexpr void *unknownSender = nullptr;

// Children move to the new thread with their parent, and acquireEvent checks the mark of just the
// object that receives an event.
void releaseWithChildren(const QObject *object)
{
    __tsan_release(markOf(object));
    for (const QObject *child : object->children())
        releaseWithChildren(child);
}

// A function for another thread's event loop.
class PostedCall : public QtPrivate::QSlotObjectBase
{
public:
    // Takes over the caller's reference to the call and drops it on Destroy. The release pairs
    // with the acquire in dispatch.
    explicit PostedCall(QSlotObjectBase *call) : QSlotObjectBase(&dispatch), m_call(call) { __tsan_release(this); }

private:
    static void dispatch(int operation, QSlotObjectBase *base, QObject *receiver, void **arguments, bool *)
    {
        __tsan_acquire(base);
        auto *self = static_cast<PostedCall *>(base);
        if (operation == Call) {
            self->m_call->call(receiver, arguments);
            __tsan_release(markOf(self->m_call)); // for a caller that is blocked
            // The last reference may be dropped on another thread, whose acquire above must see
            // the call as finished.
            __tsan_release(self);
        } else if (operation == Destroy) {
            self->m_call->destroyIfLastRef();
            delete self;
        }
    }

    QSlotObjectBase *const m_call;
};

class PooledTask : public QRunnable
{
public:
    // Reads the task's flag now, because a task that the pool does not own may be deleted by its
    // owner before this wrapper is. The pool deletes the wrapper itself, as automatic deletion is
    // the default.
    PooledTask(QRunnable *task, QThreadPool *pool) : m_task(task), m_ownsTask(task->autoDelete()), m_pool(pool)
    {
        __tsan_release(this);
    }

    ~PooledTask() override
    {
        QThreadPool *const pool = m_pool;
        if (m_ownsTask)
            delete m_task;
        // Follows the deletion, so that a thread that waits for the pool sees both the task's work
        // and its destructor as done.
        __tsan_release(pool);
    }

    // Not instrumented: they read the object before they can synchronise with its creator.
    [[gnu::no_sanitize_thread]] void run() override
    {
        __tsan_acquire(this);
        m_task->run();
    }

private:
    QRunnable *const m_task;
    const bool m_ownsTask;
    QThreadPool *const m_pool;
};

// The receiver's mark stands for its creation and its move to this thread.
bool acquireEvent(void **receiverAndEvent)
{
    auto *const event = static_cast<QEvent *>(receiverAndEvent[1]);
    __tsan_acquire(markOf(receiverAndEvent[0]));
    __tsan_acquire(markOf(event));
    // Queued signals are matched through their sender, whose mark QMetaObject::activate releases.
    // A call by name has a null sender and so uses the mark of unknownSender, which invokeMethod
    // releases.
    if (event->type() == QEvent::MetaCall)
        __tsan_acquire(markOf(static_cast<QAbstractMetaCallEvent *>(event)->sender()));
    else if (event->type() == QEvent::FutureCallOut)
        __tsan_acquire(markOf(unknownSender));
    // True would tell Qt that the event is dealt with, and the receiver would not get it.
    return false;
}

// Registers the callback before main starts. Nothing reads the value.
[[maybe_unused]] const bool watchesEvents = QInternal::registerCallback(QInternal::EventNotifyCallback, acquireEvent);

} // namespace

// Acquires after the original returns, since until then another thread may hold the mutex and
// still be writing.
void QMutex::lock() noexcept
{
    static void *const original = inQt("_ZN6QMutex4lockEv");
    callQt(original, this);
    __tsan_acquire(this);
}

// Releases first, since another thread can take the mutex before the original returns.
void QMutex::unlock() noexcept
{
    static void *const original = inQt("_ZN6QMutex6unlockEv");
    __tsan_release(this);
    callQt(original, this);
}

void QSemaphore::release(int count)
{
    static void *const original = inQt("_ZN10QSemaphore7releaseEi");
    __tsan_release(this);
    callQt(original, this, count);
}

void QSemaphore::acquire(int count)
{
    static void *const original = inQt("_ZN10QSemaphore7acquireEi");
    callQt(original, this, count);
    __tsan_acquire(this);
}

// Signals generated by moc end up here. The release comes first because a slot on another thread
// can start while the original is still running.
void QMetaObject::activate(QObject *sender, const QMetaObject *type, int signal, void **arguments)
{
    static void *const original = inQt("_ZN11QMetaObject8activateEP7QObjectPKS_iPPv");
    __tsan_release(markOf(sender));
    callQt(original, sender, type, signal, arguments);
}

bool QMetaObject::invokeMethodImpl(QObject *receiver, QtPrivate::QSlotObjectBase *call, Qt::ConnectionType type,
                                   void *result)
{
    static void *const original =
        inQt("_ZN11QMetaObject16invokeMethodImplEP7QObjectPN9QtPrivate15QSlotObjectBaseEN2Qt14ConnectionTypeEPv");
    const bool isInvoked = callQt<bool>(original, receiver, new PostedCall(call), type, result);
    // The blocked caller gets back what the call wrote, which dispatch has released. The call may
    // be destroyed by now, but only its address is used.
    if (type == Qt::BlockingQueuedConnection)
        __tsan_acquire(markOf(call));
    return isInvoked;
}

// By the method's name.
bool QMetaObject::invokeMethod(QObject *receiver, const char *method, Qt::ConnectionType type,
                               QGenericReturnArgument result, QGenericArgument a0, QGenericArgument a1,
                               QGenericArgument a2, QGenericArgument a3, QGenericArgument a4, QGenericArgument a5,
                               QGenericArgument a6, QGenericArgument a7, QGenericArgument a8, QGenericArgument a9)
{
    static void *const original = inQt("_ZN11QMetaObject12invokeMethodEP7QObjectPKcN2Qt14ConnectionTypeE"
                                       "22QGenericReturnArgument16QGenericArgumentS7_S7_S7_S7_S7_S7_S7_S7_S7_");
    __tsan_release(markOf(unknownSender));
    return callQt<bool>(original, receiver, method, type, result, a0, a1, a2, a3, a4, a5, a6, a7, a8, a9);
}

void QTimer::singleShotImpl(int delay, Qt::TimerType type, const QObject *receiver, QtPrivate::QSlotObjectBase *call)
{
    static void *const original =
        inQt("_ZN6QTimer14singleShotImplEiN2Qt9TimerTypeEPK7QObjectPN9QtPrivate15QSlotObjectBaseE");
    callQt(original, delay, type, receiver, new PostedCall(call));
}

void QCoreApplication::postEvent(QObject *receiver, QEvent *event, int priority)
{
    static void *const original = inQt("_ZN16QCoreApplication9postEventEP7QObjectP6QEventi");
    // Must come before posting, as the receiver's thread may handle and delete the event before
    // the original returns.
    __tsan_release(markOf(event));
    callQt(original, receiver, event, priority);
}

void QObject::deleteLater()
{
    static void *const original = inQt("_ZN7QObject11deleteLaterEv");
    // acquireEvent takes this mark when the deletion event arrives, so the destructor does not
    // seem to race with earlier uses here.
    __tsan_release(markOf(this));
    callQt(original, this);
}

void QObject::moveToThread(QThread *thread)
{
    static void *const original = inQt("_ZN7QObject12moveToThreadEP7QThread");
    // Events may arrive on the new thread before the original returns.
    releaseWithChildren(this);
    callQt(original, this, thread);
}

// The connection has no receiver, so the lambda runs directly on the ending thread, where
// currentThread() is the object started here.
void QThread::start(Priority priority)
{
    static void *const original = inQt("_ZN7QThread5startENS_8PriorityE");
    // Without the object in the lambda, which is destroyed on another thread.
    connect(this, &QThread::finished, [] {
        // wait acquires the object's own address, while events that name the thread as sender or
        // receiver use its mark.
        __tsan_release(currentThread());
        __tsan_release(markOf(currentThread()));
    });
    callQt(original, this, priority);
}

bool QThread::wait(QDeadlineTimer deadline)
{
    static void *const original = inQt("_ZN7QThread4waitE14QDeadlineTimer");
    const bool hasFinished = callQt<bool>(original, this, deadline);
    __tsan_acquire(this);
    return hasFinished;
}

bool QThread::wait(unsigned long milliseconds)
{
    // ULONG_MAX stands for no time limit. The overload called here also does the acquire.
    return wait(milliseconds == ULONG_MAX ? QDeadlineTimer(QDeadlineTimer::Forever) : QDeadlineTimer(milliseconds));
}

void QThreadPool::start(QRunnable *task, int priority)
{
    static void *const original = inQt("_ZN11QThreadPool5startEP9QRunnablei");
    callQt(original, this, new PooledTask(task, this), priority);
}

void QThreadPool::start(std::function<void()> task, int priority)
{
    start(QRunnable::create(std::move(task)), priority);
}

bool QThreadPool::waitForDone(int milliseconds)
{
    static void *const original = inQt("_ZN11QThreadPool11waitForDoneEi");
    const bool isDone = callQt<bool>(original, this, milliseconds);
    // Pairs with the release in the destructor of PooledTask.
    __tsan_acquire(this);
    return isDone;
}

// The destructor, which waits for the pool's tasks. Defining it as a member would also define the class's vtable.
extern "C" Q_DECL_EXPORT void _ZN11QThreadPoolD1Ev(QThreadPool *pool)
{
    static void *const original = inQt("_ZN11QThreadPoolD1Ev");
    callQt(original, pool);
    // The pool no longer exists here; its address alone serves to match the tasks' releases.
    __tsan_acquire(pool);
}

void QFutureInterfaceBase::reportFinished()
{
    static void *const original = inQt("_ZN20QFutureInterfaceBase14reportFinishedEv");
    // Copies of a future share d, so its mark links the reporting copy to a waiting one. The
    // second mark is for watchers, whose events do not name the future.
    __tsan_release(markOf(d));
    __tsan_release(markOf(unknownSender));
    callQt(original, this);
}

void QFutureInterfaceBase::waitForFinished()
{
    static void *const original = inQt("_ZN20QFutureInterfaceBase15waitForFinishedEv");
    callQt(original, this);
    __tsan_acquire(markOf(d));
}

bool QFutureInterfaceBase::queryState(State state) const
{
    static void *const original = inQt("_ZNK20QFutureInterfaceBase10queryStateENS_5StateE");
    const bool isInState = callQt<bool>(original, this, state);
    // Code that polls a future and then reads its result synchronises here, without
    // waitForFinished.
    __tsan_acquire(markOf(d));
    return isInState;
}

// Copies of values such as QString are made in Qt too. Without a report of what is read and written, a value that
// threads share would go unnoticed.

// Qt's other libraries also call these functions, and synchronise in ways that are not known here.
static bool isOurs(const void *caller)
{
    // Saves a dladdr call for most copies. A caller at 0x401234 is on page 0x401, kept in entry
    // 0x401 as 0x802 or 0x803. Page and answer share one atomic word, so relaxed order is enough,
    // and a page that finds its entry taken replaces it at the cost of another lookup.
    static std::atomic<quintptr> pages[1 << 12]; // of code that has called, each with the result in its lowest bit
    const quintptr page = quintptr(caller) >> 12;
    std::atomic<quintptr> &entry = pages[page % std::size(pages)];
    quintptr known = entry.load(std::memory_order_relaxed);
    if (known >> 1 != page) {
        Dl_info library;
        // A caller that dladdr cannot place counts as a system library and is not reported.
        const std::string_view path = dladdr(caller, &library) ? library.dli_fname : "/lib/";
        known = page << 1 | (path.rfind("/lib/", 0) != 0 && path.rfind("/usr/lib/", 0) != 0);
        entry.store(known, std::memory_order_relaxed);
    }
    return known & 1;
}

// The name serves both as the symbol defined here and as the one looked up in Qt. The return
// address must be read in this very function to be that of the copying code. The new object is not
// reported, as no other thread can know it yet.
#define REPORT_COPY(constructor)                                                                                       \
    extern "C" Q_DECL_EXPORT void constructor(void *self, void *other)                                                 \
    {                                                                                                                  \
        static void *const original = inQt(#constructor);                                                              \
        if (isOurs(__builtin_return_address(0)))                                                                       \
            __tsan_read8(other);                                                                                       \
        callQt(original, self, other);                                                                                 \
    }

// Reports a write too, since other threads may already know the target. The returned reference is
// a pointer in the ABI.
#define REPORT_ASSIGNMENT(function)                                                                                    \
    extern "C" Q_DECL_EXPORT void *function(void *self, void *other)                                                   \
    {                                                                                                                  \
        static void *const original = inQt(#function);                                                                 \
        if (isOurs(__builtin_return_address(0))) {                                                                     \
            __tsan_read8(other);                                                                                       \
            __tsan_write8(self);                                                                                       \
        }                                                                                                              \
        return callQt<void *>(original, self, other);                                                                  \
    }

REPORT_ASSIGNMENT(_ZN7QStringaSERKS_)
REPORT_ASSIGNMENT(_ZN7QString6appendERKS_)
REPORT_ASSIGNMENT(_ZN10QByteArrayaSERKS_)
REPORT_ASSIGNMENT(_ZN8QVariantaSERKS_)
REPORT_ASSIGNMENT(_ZN9QDateTimeaSERKS_)
REPORT_ASSIGNMENT(_ZN11QJsonObjectaSERKS_)
REPORT_COPY(_ZN8QVariantC1ERKS_)
REPORT_COPY(_ZN9QDateTimeC1ERKS_)
REPORT_COPY(_ZN11QJsonObjectC1ERKS_)

#endif
