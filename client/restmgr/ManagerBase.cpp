#include "restmgr/ManagerBase.h"

#include <QThread>

ManagerBase::ManagerBase(QObject *parent) : QObject(parent), m_thread(std::make_unique<QThread>()) {}

ManagerBase::~ManagerBase()
{
    stop();
}

void ManagerBase::start()
{
    if (!m_thread)
        return;
    moveToThread(m_thread.get());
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
