#include "pages/alarms/pushed/AlarmMapper.h"

#include <QItemDelegate>

namespace {

// Qt's delegate takes the fields for editors, and the Escape key for the end of the edit.
class DisplayDelegate : public QItemDelegate
{
public:
    using QItemDelegate::QItemDelegate;

protected:
    bool eventFilter(QObject *, QEvent *) override { return false; }
};

} // namespace

AlarmMapper::AlarmMapper(QAbstractItemModel *alarms, QObject *parent) : QDataWidgetMapper(parent)
{
    setSubmitPolicy(ManualSubmit);
    setItemDelegate(new DisplayDelegate(this));
    setModel(alarms);
}
