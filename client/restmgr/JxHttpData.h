#pragma once

#include <Tervain/Singleton.h>

#include <QObject>

// What the requests of a session need: phone, tokens, keys.
class JxHttpData : public QObject, public Base::CSingleton<JxHttpData>
{
    Q_OBJECT
};
