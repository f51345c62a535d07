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

#include <dlfcn.h>
#include <sanitizer/tsan_interface.h>

namespace {

template <typename Result = void, typename... Arguments>
Result callQt(void *function, Arguments... arguments)
{
    return reinterpret_cast<Result (*)(Arguments...)>(function)(arguments...);
}

void *inQt(const char *mangledName)
{
    return dlsym(RTLD_NEXT, mangledName);
}

// The receivers of a signal are not known here, so all event queues count as one, and so do all futures. That can
// hide a race, but never invents one.
char eventQueues, futures;

// A function for another thread's event loop.
class PostedCall : public QtPrivate::QSlotObjectBase
{
public:
    explicit PostedCall(QSlotObjectBase *call) : QSlotObjectBase(&dispatch), m_call(call) { __tsan_release(this); }

private:
    static void dispatch(int operation, QSlotObjectBase *base, QObject *receiver, void **arguments, bool *)
    {
        __tsan_acquire(base);
        auto *self = static_cast<PostedCall *>(base);
        if (operation == Call) {
            self->m_call->call(receiver, arguments);
            __tsan_release(self);
            __tsan_release(&eventQueues); // for a caller that is blocked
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
    PooledTask(QRunnable *task, QThreadPool *pool) : m_task(task), m_ownsTask(task->autoDelete()), m_pool(pool)
    {
        __tsan_release(this);
    }

    ~PooledTask() override
    {
        QThreadPool *const pool = m_pool;
        if (m_ownsTask)
            delete m_task;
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

[[maybe_unused]] const bool watchesEvents = QInternal::registerCallback(QInternal::EventNotifyCallback, [](void **) {
    __tsan_acquire(&eventQueues);
    return false;
});

} // namespace

void QMutex::lock() noexcept
{
    static void *const original = inQt("_ZN6QMutex4lockEv");
    callQt(original, this);
    __tsan_acquire(this);
}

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

void QMetaObject::activate(QObject *sender, const QMetaObject *type, int signal, void **arguments)
{
    static void *const original = inQt("_ZN11QMetaObject8activateEP7QObjectPKS_iPPv");
    __tsan_release(&eventQueues);
    callQt(original, sender, type, signal, arguments);
}

bool QMetaObject::invokeMethodImpl(QObject *receiver, QtPrivate::QSlotObjectBase *call, Qt::ConnectionType type,
                                   void *result)
{
    static void *const original =
        inQt("_ZN11QMetaObject16invokeMethodImplEP7QObjectPN9QtPrivate15QSlotObjectBaseEN2Qt14ConnectionTypeEPv");
    const bool isInvoked = callQt<bool>(original, receiver, new PostedCall(call), type, result);
    if (type == Qt::BlockingQueuedConnection)
        __tsan_acquire(&eventQueues);
    return isInvoked;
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
    __tsan_release(&eventQueues);
    callQt(original, receiver, event, priority);
}

void QObject::deleteLater()
{
    static void *const original = inQt("_ZN7QObject11deleteLaterEv");
    __tsan_release(&eventQueues);
    callQt(original, this);
}

void QObject::moveToThread(QThread *thread)
{
    static void *const original = inQt("_ZN7QObject12moveToThreadEP7QThread");
    __tsan_release(&eventQueues);
    callQt(original, this, thread);
}

void QThread::start(Priority priority)
{
    static void *const original = inQt("_ZN7QThread5startENS_8PriorityE");
    connect(this, &QThread::finished, [this] {
        __tsan_release(this);
        __tsan_release(&eventQueues);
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
    __tsan_acquire(this);
    return isDone;
}

// The destructor, which waits for the pool's tasks. Defining it as a member would also define the class's vtable.
extern "C" Q_DECL_EXPORT void _ZN11QThreadPoolD1Ev(QThreadPool *pool)
{
    static void *const original = inQt("_ZN11QThreadPoolD1Ev");
    callQt(original, pool);
    __tsan_acquire(pool);
}

void QFutureInterfaceBase::reportFinished()
{
    static void *const original = inQt("_ZN20QFutureInterfaceBase14reportFinishedEv");
    __tsan_release(&futures);
    __tsan_release(&eventQueues);
    callQt(original, this);
}

void QFutureInterfaceBase::waitForFinished()
{
    static void *const original = inQt("_ZN20QFutureInterfaceBase15waitForFinishedEv");
    callQt(original, this);
    __tsan_acquire(&futures);
}

bool QFutureInterfaceBase::queryState(State state) const
{
    static void *const original = inQt("_ZNK20QFutureInterfaceBase10queryStateENS_5StateE");
    const bool isInState = callQt<bool>(original, this, state);
    __tsan_acquire(&futures);
    return isInState;
}

#endif
