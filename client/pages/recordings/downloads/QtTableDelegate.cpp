#include "QtTableDelegate.h"

#include "globals/GlobalObj.h"
#include "pages/recordings/downloads/QtHeaderView.h"
#include "pages/recordings/downloads/QtTableModel.h"
#include "records/DeviceFactoryType.h"
#include "video/controllers/AbstractPlayController.h"

#include <QAbstractItemView>
#include <QMouseEvent>
#include <QPainter>

#include <optional>

namespace {

enum Column { NameColumn, StateColumn, ButtonColumn };

constexpr int buttonWidth = 30, buttonSpacing = 32;
constexpr int leftCentred = Qt::AlignLeft | Qt::AlignVCenter;
const QColor textColour(61, 82, 102), red(230, 103, 92), grey(173, 185, 199), blue(26, 171, 255);

const RecordDownInfo &taskAt(const QModelIndex &index)
{
    return static_cast<const QtTableModel *>(index.model())->task(index.row());
}

QString clockText(qint64 seconds)
{
    if (seconds < 3600)
        return QString::asprintf("%02lld:%02lld", seconds / 60, seconds % 60);
    return QString::asprintf("%02lld:%02lld:%02lld", seconds / 3600, seconds / 60 % 60, seconds % 60);
}

QString speedText(int speed)
{
    constexpr int kilo = 1024, mega = kilo * kilo;
    const int unit = speed < kilo ? 1 : speed < mega ? kilo : mega;
    return QString("%1%2/s").arg(speed / unit, 3).arg(unit == 1 ? "b" : unit == kilo ? "kb" : "M");
}

} // namespace

QtTableDelegate::QtTableDelegate(QObject *parent)
    : QStyledItemDelegate(parent)
    , m_font("Microsoft YaHei", 9)
    , m_successIcon(":/RecordDown/Assets/Image/recorddown/icon_xiazhaichenggong.png")
{
}

QString QtTableDelegate::stateText(const RecordDownInfo &task, const QDateTime &now)
{
    switch (task.status) {
    case RecordDownInfo::Completed:
        return tr("下载完成");
    case RecordDownInfo::Failed:
        if (task.isDiskFull)
            return tr("磁盘已满");
        return task.percent >= 100 ? tr("转码失败") : tr("下载失败");
    case RecordDownInfo::Waiting:
        return tr("等待下载");
    case RecordDownInfo::Paused:
        return tr("已暂停");
    }
    if (task.percent >= 100) {
        if (task.finished || task.transcodePercent >= 100)
            return tr("下载完成");
        return QString("%1:%2%").arg(tr("转码进度")).arg(task.transcodePercent, 2);
    }
    if (task.speed == 0 && task.dataWait.hasExpired())
        return GlobalObj::Instance()->GetPlayErrorText(noVideoData);
    if (task.percent <= 0 || task.speed == 0)
        return tr("正在准备下载");
    const qint64 remaining = (100 - task.percent) * std::max<qint64>(0, task.runStartTime.secsTo(now)) / task.percent;
    return QString("%1:%2    %3 %4").arg(tr("下载速率"), speedText(task.speed), tr("剩余时间"), clockText(remaining));
}

QString QtTableDelegate::textOf(Action action)
{
    const QString texts[] = {tr("暂停"), tr("开始"), tr("删除"), tr("查看文件"), tr("优先下载")};
    return texts[action];
}

std::vector<QtTableDelegate::Button> QtTableDelegate::buttonsOf(const QModelIndex &index, const QRect &cell) const
{
    std::vector<Button> buttons;
    const auto add = [&](int place, Action action, int minimumWidth) {
        const int width = std::max(minimumWidth, QFontMetrics(m_font).horizontalAdvance(textOf(action)) + 1);
        buttons.push_back(
            {action, {cell.left() + 14 + place * (buttonWidth + buttonSpacing), cell.top(), width, cell.height()}});
    };
    if (m_dataType != QtTableModel::DownloadingPage) {
        add(0, Delete, buttonWidth);
        add(1, ViewFile, 2 * buttonWidth);
        return buttons;
    }
    const RecordDownInfo &task = taskAt(index);
    if (task.stopped || task.productType == DEVICE_FACTORY_OWN)
        add(0, task.stopped ? Start : Pause, buttonWidth);
    add(1, Delete, buttonWidth);
    if (index.row() > 0)
        add(2, DownloadFirst, 2 * buttonWidth);
    return buttons;
}

void QtTableDelegate::paint(QPainter *painter, const QStyleOptionViewItem &option, const QModelIndex &index) const
{
    const RecordDownInfo &task = taskAt(index);
    const QRect cell = option.rect;
    painter->save();
    painter->setFont(m_font);
    if (option.state & QStyle::State_Selected)
        painter->fillRect(cell, QColor(245, 247, 250, 240));
    painter->setPen(QColor(217, 224, 235));
    painter->drawLine(cell.bottomLeft(), cell.bottomRight());
    painter->setRenderHint(QPainter::Antialiasing);
    painter->setPen(textColour);

    if (index.column() == NameColumn) {
        QtHeaderView::paintCheckBox(painter, cell, task.checked);
        painter->drawText(cell.adjusted(40, 0, 0, 0), leftCentred,
                          painter->fontMetrics().elidedText(task.taskName, Qt::ElideMiddle, cell.width() - 40));
    } else if (index.column() == StateColumn) {
        paintState(painter, cell, task);
    } else {
        for (const Button &button : buttonsOf(index, cell)) {
            painter->setPen(button.action == Delete ? red : blue);
            painter->drawText(button.rect, leftCentred, textOf(button.action));
        }
    }
    painter->restore();
}

void QtTableDelegate::paintState(QPainter *painter, const QRect &cell, const RecordDownInfo &task) const
{
    const QString text = stateText(task, QDateTime::currentDateTime());
    if (task.status == RecordDownInfo::Completed) {
        painter->drawPixmap(cell.left() + 16, cell.center().y() - 6, m_successIcon);
        const QRect area = cell.adjusted(m_successIcon.width() + 32, 0, 0, 0);
        const QString line = text + QString(10, ' ') + task.completeTime;
        painter->drawText(area, leftCentred, painter->fontMetrics().elidedText(line, Qt::ElideLeft, area.width()));
        return;
    }

    QRect bar(cell.left() + 12, cell.center().y() - 1, cell.width() * 3 / 5, 4);
    painter->setPen(task.status == RecordDownInfo::Failed ? red : task.status == RecordDownInfo::Waiting ? grey : blue);
    painter->drawText(cell.adjusted(bar.width() + 20, 0, -4, 0), leftCentred, text);
    painter->fillRect(bar, QColor(231, 236, 240));
    bar.setWidth(bar.width() * qBound(0, task.percent, 100) / 100);
    painter->fillRect(bar, QColor(0x17, 0xAC, 0xFE));
}

bool QtTableDelegate::editorEvent(QEvent *event, QAbstractItemModel *model, const QStyleOptionViewItem &option,
                                  const QModelIndex &index)
{
    const auto *mouse = dynamic_cast<const QMouseEvent *>(event);
    if (!mouse)
        return false;

    std::optional<Action> hovered;
    if (index.column() == ButtonColumn) {
        for (const Button &button : buttonsOf(index, option.rect)) {
            if (button.rect.contains(mouse->pos()))
                hovered = button.action;
        }
    }
    if (const auto *view = qobject_cast<const QAbstractItemView *>(option.widget))
        view->viewport()->setCursor(hovered ? Qt::PointingHandCursor : Qt::ArrowCursor);
    if (event->type() != QEvent::MouseButtonPress)
        return false;

    const QRect checkBox(option.rect.left() + 14, option.rect.center().y() - 7, 14, 14);
    if (index.column() == NameColumn && checkBox.contains(mouse->pos()))
        model->setData(index, !taskAt(index).checked, Qt::CheckStateRole);
    else if (hovered)
        trigger(*hovered, model, index);
    emit signalupdate();
    return hovered.has_value(); // the row may be gone, so the view must not select it
}

void QtTableDelegate::trigger(Action action, QAbstractItemModel *model, const QModelIndex &index)
{
    const RecordDownInfo task = taskAt(index);
    if (action == Pause || action == Start)
        model->setData(index, !task.stopped, QtTableModel::StoppedRole);
    else if (action == Delete)
        emit signalitemDel(task.taskName, task.deviceId);
    else if (action == ViewFile)
        emit signalopen(task.dirPath);
    else
        emit signalprior(index.row(), QtTableModel::DownloadFirst);
}
