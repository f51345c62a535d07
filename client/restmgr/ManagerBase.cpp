#include "restmgr/ManagerBase.h"

#include <PlatformOs/Threads.h>

#include <QThread>

ManagerBase::ManagerBase(QObject *parent) : QObject(parent), m_thread(std::make_unique<QThread>()) {}

ManagerBase::~ManagerBase()
{
    stop();
    if (m_thread) { // deleteLater() destroys the manager on its own thread, which cannot wait for itself
        QThread *const thread = m_thread.release();
        connect(thread, &QThread::finished, thread, &QObject::deleteLater);
    }
}

void ManagerBase::start()
{
    if (!m_thread)
        return;
    moveToThread(m_thread.get());
    connect(m_thread.get(), &QThread::started, [name = metaObject()->className()] { os::prepareThread(name); });
    m_thread->start();
}

void ManagerBase::stop()
{
    if (!m_thread)
        return;
    m_thread->quit();
    if (m_thread.get() == QThread::currentThread())
        return;
    m_thread->wait();
    m_thread.reset();
}
