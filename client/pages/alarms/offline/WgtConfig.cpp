/*
 * Lets the operator type one number and checks it when editing ends. A well-formed number is
 * announced with signalEditFinished, so that the owner can compare it with its other rows; a
 * malformed one is marked here. Whether there is an error is read from the visible error line and
 * not from m_error.
 */
#include "pages/alarms/offline/WgtConfig.h"

#include "widgets/FormParts.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegularExpressionValidator>

namespace {

constexpr auto styles = R"(
QLineEdit { background: white; border: 1px solid #d9e0eb; border-radius: 3px; padding: 0 4px; }
QLineEdit:focus { border-color: #26A5FF; }
QLabel { font-size: 12px; color: red; margin-left: 2px; })";

} // namespace

WgtConfig::WgtConfig(QWidget *parent)
    : QWidget(parent)
    , m_number(form::named<QLineEdit>("lineEdit"))
    , m_delete(form::named<QPushButton>("pushButton", tr("删除")))
    , m_errorText(form::named<QLabel>("label"))
{
    setObjectName("WgtConfig");
    setStyleSheet(styles);
    // Focus given to the row lands in the number field, which PhoneList::appendRow() relies on.
    setFocusProxy(m_number);
    m_number->setPlaceholderText(tr("请输入手机号"));
    m_number->setFixedSize(160, 26);
    // Accepts beginnings such as 138, so that typing is possible; checkNumber() asks for all
    // eleven digits.
    m_number->setValidator(new QRegularExpressionValidator(QRegularExpression("^1[0-9]{0,10}"), this));

    auto *row = form::row(nullptr, 10);
    row->addWidget(m_number);
    row->addWidget(m_delete);
    row->addStretch();
    auto *column = form::column(this);
    column->addLayout(row);
    column->addWidget(m_errorText);
    column->addStretch();
    m_errorText->hide();

    connect(m_delete, &QPushButton::clicked, this, [this] { emit signalWgtDel(this); });
    connect(m_number, &QLineEdit::editingFinished, this, &WgtConfig::checkNumber);
    connect(m_number, &QLineEdit::textChanged, m_errorText, &QWidget::hide);
}

QString WgtConfig::text() const
{
    return m_number->text().trimmed();
}

void WgtConfig::setText(QString text)
{
    m_number->setText(text);
}

void WgtConfig::setCanDel(bool nret)
{
    m_delete->setVisible(nret);
}

void WgtConfig::showError(int ntype)
{
    // Unchecked changes only this value and leaves the error line as it is.
    m_error = ntype;
    if (ntype == InvalidNumber || ntype == DuplicateNumber) {
        m_errorText->setText(ntype == InvalidNumber ? tr("非管理版本用户，请重新输入") : tr("手机号重复，请重新输入"));
        m_errorText->show();
    } else if (ntype == NoError) {
        m_errorText->hide();
    }
}

bool WgtConfig::hasError() const
{
    // Also false while a parent is hidden, for example in a collapsed page.
    return m_errorText->isVisible();
}

void WgtConfig::checkNumber()
{
    if (text().contains(QRegularExpression("^1[0-9]{10}$")))
        emit signalEditFinished();
    else
        showError(InvalidNumber);
}
