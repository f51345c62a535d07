#pragma once

#include <QDataWidgetMapper>

// Shows the fields of one alarm in the widgets of a window, which never write back.
class AlarmMapper : public QDataWidgetMapper
{
public:
    AlarmMapper(QAbstractItemModel *alarms, QObject *parent);
};
