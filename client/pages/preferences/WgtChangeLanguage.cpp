/*
 * Offers two languages and stores the confirmed one. The constructor builds the form and wires the
 * buttons by name, showEvent() selects the stored language, and confirming writes the selected
 * item's data before signalClose() is emitted.
 */
#include "pages/preferences/WgtChangeLanguage.h"

#include "widgets/FormParts.h"
#include "widgets/frames/DialogCard.h"

#include <Brannock/QvInIConfig.h>

#include <QComboBox>
#include <QFormLayout>
#include <QLabel>
#include <QListView>
#include <QPushButton>
#include <QShowEvent>

WgtChangeLanguage::WgtChangeLanguage(QWidget *parent)
    : QWidget(parent, Qt::FramelessWindowHint), m_languages(form::named<QComboBox>("cBoxLanguage"))
{
    setFixedSize(354, 236);
    const DialogCard card(this, tr("切换语言"));

    // Each language is named in itself.
    m_languages->addItem("简体中文", "chinese");
    // The data are the values which get stored, and showEvent() counts on this order: index 0 for
    // chinese, 1 for english.
    m_languages->addItem("English", "english");
    m_languages->setFixedHeight(30);
    // The built-in popup view may ignore item heights from a style sheet; a plain QListView
    // follows them. The combo box takes ownership of it.
    m_languages->setView(new QListView);
    m_languages->view()->setStyleSheet("QListView::item { height: 32px; }");

    QLabel *hint = makeLabel("labTip", tr("重启后生效"));
    hint->setProperty("role", "hint");
    auto *fields = new QFormLayout;
    fields->setHorizontalSpacing(14);
    fields->addRow(makeLabel("labLanguage", tr("语言")), m_languages);
    fields->addRow(QString(), hint);

    auto *buttons = form::row(nullptr, 16);
    buttons->addWidget(makeButton("pBtnCancel", tr("取消"), {122, 36}));
    buttons->addWidget(makePrimaryButton("pBtnSure", tr("确定"), {122, 36}));

    card.body->addStretch();
    card.body->addLayout(fields);
    card.body->addStretch();
    card.body->addLayout(buttons);
    // Matches children by object name, so it comes after the layouts are in place: pBtnSure finds
    // on_pBtnSure_clicked().
    QMetaObject::connectSlotsByName(this);
}

// The dialog is kept, and may have been closed with another language selected.
void WgtChangeLanguage::showEvent(QShowEvent *event)
{
    // A spontaneous event comes from the window system, such as after minimising, and keeps the
    // current selection. Otherwise a stored value other than chinese selects English.
    if (!event->spontaneous())
        m_languages->setCurrentIndex(qstrcmp(qv::GetLanguage(), "chinese") == 0 ? 0 : 1);
    QWidget::showEvent(event);
}

void WgtChangeLanguage::on_pBtnSure_clicked()
{
    qv::SetLanguage(m_languages->currentData().toByteArray());
    emit signalClose();
}
