#pragma once

#include <gtest/gtest.h>

#include <pthread.h>

// No thread can be started until the shortage ends.
class ThreadShortage
{
public:
    ThreadShortage()
    {
        EXPECT_EQ(pthread_getattr_default_np(&m_usual), 0);
        pthread_attr_t tooLarge;
        pthread_attr_init(&tooLarge);
        pthread_attr_setstacksize(&tooLarge, size_t(1) << 47); // more than the address space has
        EXPECT_EQ(pthread_setattr_default_np(&tooLarge), 0);
        pthread_attr_destroy(&tooLarge);
    }

    ~ThreadShortage() { end(); }

    void end() { EXPECT_EQ(pthread_setattr_default_np(&m_usual), 0); }

private:
    pthread_attr_t m_usual;
};
