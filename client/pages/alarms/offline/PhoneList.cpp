/*
 * Keeps a scrollable column of number rows with the add button below them. m_rows has the same
 * order as the layout, so its size is also the index for the next row. Loading, adding and
 * deleting go through appendRow() and slotWgtDel(), which keep list, layout and add button in
 * step. A row checks the form of its own number; comparing it with the others happens here.
 */
#include "pages/alarms/offline/PhoneList.h"

#include "pages/alarms/offline/WgtAddBtn.h"
#include "pages/alarms/offline/WgtConfig.h"
#include "widgets/FormParts.h"

#include <algorithm>

namespace {

constexpr int maxPhones = 5;

} // namespace

PhoneList::PhoneList(QWidget *parent) : QScrollArea(parent), m_addRow(new WgtAddBtn)
{
    setFrameShape(NoFrame);
    setWidgetResizable(true);
    setMinimumHeight(230);
    setStyleSheet("QScrollArea, QWidget#phoneRows { background: transparent; }");
    setWidget(form::named<QWidget>("phoneRows"));

    m_addRow->setFixedHeight(24);
    m_layout = form::column(widget());
    m_layout->addWidget(m_addRow);
    m_layout->addStretch();
    connect(m_addRow, &WgtAddBtn::signalWgtAdd, this, [this] { appendRow({}); });
}

void PhoneList::setPhones(const QStringList &phones)
{
    listClear();
    for (const QString &phone : phones)
        appendRow(phone);
    // An empty list leaves no row, just the add button.
    if (!m_rows.isEmpty())
        m_rows.first()->setCanDel(false);
}

QStringList PhoneList::phones() const
{
    QStringList numbers;
    for (const WgtConfig *row : m_rows) {
        if (!row->text().isEmpty())
            numbers << row->text();
    }
    return numbers;
}

bool PhoneList::hasError() const
{
    return std::any_of(m_rows.begin(), m_rows.end(), [](const WgtConfig *row) { return row->hasError(); });
}

void PhoneList::markRefused(const QString &phone)
{
    for (WgtConfig *row : qAsConst(m_rows)) {
        if (row->text() == phone)
            return row->showError(WgtConfig::InvalidNumber);
    }
}

void PhoneList::appendRow(const QString &phone)
{
    auto *row = new WgtConfig;
    row->setFixedHeight(45);
    row->setText(phone);
    connect(row, &WgtConfig::signalWgtDel, this, &PhoneList::slotWgtDel);
    connect(row, &WgtConfig::signalEditFinished, this, &PhoneList::slotEditFinished);
    // With two rows the new one goes to index 2, before the add button and the stretch.
    m_layout->insertWidget(m_rows.size(), row);
    m_rows.append(row);
    row->show();
    row->setFocus();
    // The limit only hides the button: six loaded numbers would still get six rows.
    m_addRow->setVisible(m_rows.size() < maxPhones);
}

void PhoneList::slotWgtDel(WgtConfig *item)
{
    m_rows.removeOne(item);
    m_layout->removeWidget(item);
    // Hidden at once, because the row lives on until the event loop deletes it.
    item->hide();
    item->deleteLater(); // its button is still being clicked
    m_addRow->setVisible(m_rows.size() < maxPhones);
}

void PhoneList::listClear()
{
    // Ends because slotWgtDel() shortens m_rows.
    while (!m_rows.isEmpty())
        slotWgtDel(m_rows.last());
}

// Marks every repetition of a number. A row keeps an error until its own number is edited.
void PhoneList::slotEditFinished()
{
    // Of A, B, A only the third row is marked.
    QStringList seen;
    for (WgtConfig *row : qAsConst(m_rows)) {
        if (row->text().isEmpty())
            row->showError(WgtConfig::NoError);
        else if (seen.contains(row->text()))
            row->showError(WgtConfig::DuplicateNumber);
        seen << row->text();
    }
}
