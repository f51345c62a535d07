/*
 * Lets the operator type a download folder or choose one. Both ways end in the line edit, which is
 * the only place the path is kept, so filePath() returns whatever stands there, unchecked. The
 * owner hears of a chosen folder and of the check box through signals.
 */
#include "widgets/notices/WgtFilePathConfig.h"

#include "widgets/FormParts.h"
#include "widgets/pickers/FilePickers.h"

#include <QCheckBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>

namespace {

constexpr auto styles = R"(
QWidget#wgt_Center { border-radius: 5px; border: 1px solid #d9e0eb; background-color:#ffffff; }
QPushButton#pBtnChangePath {
    background: #FFFFFF; border-radius: 4px; border: 1px solid #D0D9E4; font-size: 12px;
    min-width: 56px; min-height: 28px; padding: 0 6px;
}
QPushButton#pBtnChangePath:hover { border: 1px solid #26A5FF; }
QCheckBox#pBtnRemind { font-size: 12px; })";

} // namespace

WgtFilePathConfig::WgtFilePathConfig(QWidget *parent) : QWidget(parent), m_path(form::named<QLineEdit>("lineEditPath"))
{
    setObjectName("WgtFilePathConfig");
    setStyleSheet(styles);
    resize(711, 338);

    m_path->setMinimumWidth(400);
    auto *change = form::named<QPushButton>("pBtnChangePath", tr("更改"));
    auto *remind = form::named<QCheckBox>("pBtnRemind", tr("默认此路径为下载路径，下次不再提醒"));
    connect(change, &QPushButton::clicked, this, &WgtFilePathConfig::onChangePath);
    // Uses clicked, not toggled, so that only the operator's action is reported and not a change
    // made by code.
    connect(remind, &QCheckBox::clicked, this, &WgtFilePathConfig::signalRemindCheck);

    auto *row = form::row(nullptr, 6);
    row->addWidget(form::named<QLabel>("label_2", tr("下载到")));
    row->addWidget(m_path);
    row->addWidget(change);
    auto *column = form::column(form::panel(this, "wgt_Center", 11), 6, {11, 11, 11, 11});
    column->addLayout(row);
    column->addWidget(remind);
    column->addStretch();
}

QString WgtFilePathConfig::filePath() const
{
    return m_path->text();
}

void WgtFilePathConfig::setFilePath(QString path)
{
    m_path->setText(path);
}

void WgtFilePathConfig::onChangePath()
{
    // The page may be deleted while the chooser is open, so no member may be used before this is
    // checked.
    const QPointer<QWidget> alive(this);
    QString folder = pickFolder(this, tr("Select alarmList Path"), filePath());
    // Without a folder the former path stays and nothing is emitted.
    if (!alive || folder.isEmpty())
        return;
    // Set before the signal, so that receivers find the new path in filePath(). The signal passes
    // a reference to the local string; changing it does not alter the field.
    setFilePath(folder);
    emit signalFilePathChange(folder);
}
