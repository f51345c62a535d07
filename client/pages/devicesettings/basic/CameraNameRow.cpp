#include "pages/devicesettings/basic/CameraNameRow.h"

#include "pages/devicesettings/MgrPcSetting.h"
#include "pages/devicesettings/SettingsParts.h"
#include "widgets/FormParts.h"
#include "widgets/notices/CommonUi.h"

#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRegExpValidator>
#include <QStackedWidget>

CameraNameRow::CameraNameRow(Texts texts, const QString &allowedNames, QWidget *page)
    : QWidget(page)
    , m_texts(std::move(texts))
    , m_stack(form::named<QStackedWidget>("stgWgt_CameraName"))
    , m_label(settingsParts::valueLabel("lab_CameraName"))
    , m_editor(form::named<QLineEdit>("lEdt_CameraName"))
    , m_button(settingsParts::linkButton("pBtn_ChangeName", {}))
{
    setFixedHeight(32);
    m_label->setMaximumWidth(650);
    m_editor->setFixedWidth(216);
    m_editor->setValidator(new QRegExpValidator(QRegExp(allowedNames), this));
    m_stack->addWidget(m_label);
    m_stack->addWidget(m_editor);

    QHBoxLayout *const row = form::row(this, 8);
    row->addWidget(m_stack, 1);
    row->addWidget(m_button);
    connect(m_editor, &QLineEdit::returnPressed, m_button, &QPushButton::click);
    setEditing(false);
}

void CameraNameRow::setName(const QString &name)
{
    m_label->setText(name);
    m_editor->setText(name);
}

bool CameraNameRow::isEditing() const
{
    return m_button->property("save").toBool();
}

void CameraNameRow::setEditing(bool editing)
{
    m_stack->setCurrentIndex(editing ? 1 : 0);
    m_button->setProperty("save", editing);
    m_button->setText(editing ? m_texts.save : m_texts.edit);
    if (editing)
        m_editor->setFocus();
}

void CameraNameRow::showEditor()
{
    m_stack->setCurrentWidget(m_editor);
}

void CameraNameRow::saveName()
{
    const QString name = m_editor->text();
    if (name.trimmed().isEmpty()) {
        ShowErrorTip(m_texts.nameIsEmpty, parentWidget());
        return;
    }
    emit MgrPcSetting::Instance()->signalModifyCameraTitle(name);
    m_label->setText(name);
    setEditing(false);
}
