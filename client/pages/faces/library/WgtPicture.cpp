/*
 * Shows one person as a photo with a check box, and can be reused for another by calling
 * setSuspectModel() again. That call also unchecks the box and decides by organisation whether it
 * can be checked.
 */
#include "pages/faces/library/WgtPicture.h"

#include "core/QvDataCore.h"
#include "pages/faces/FacePageTools.h"
#include "restmgr/JxWebImageManager.h"
#include "restmgr/faces/JxSuspectModel.h"
#include "widgets/FormParts.h"

#include <QCheckBox>
#include <QLabel>

WgtPicture::WgtPicture(QWidget *parent)
    : QWidget(parent)
    , m_photo(faces::plainLabel("imgView", {}, Qt::AlignCenter))
    , m_checkBox(form::named<QCheckBox>("checkBox"))
{
    setObjectName("WgtPicture");
    setStyleSheet("#checkBox { color: rgba(0, 0, 0, 0.5); } #checkBox:enabled { color: black; }");
    resize(402, 306);
    m_photo->setPixmap(QPixmap(":/Orvane/Assets/Image/LibMessage/defaultSuspect.png"));
    auto *column = form::column(this, 6);
    column->addWidget(m_photo);
    column->addWidget(m_checkBox);
}

void WgtPicture::setSuspectModel(JxSuspectModel *person)
{
    m_checkBox->setVisible(person);
    m_photo->setVisible(person);
    if (!person)
        return;
    // A check box takes a single "&" as the mark of a shortcut key, so "A & B" needs "A && B". The
    // copy keeps the record's name unchanged.
    m_checkBox->setText(QString(person->name).replace('&', "&&"));
    m_checkBox->setChecked(false);
    m_checkBox->setEnabled(person->orgId == QvDataCore::Instance()->GetManagerOrgId());
    JxWebImageManager::showWebImageAsync(person->picUrl, m_photo, Qt::IgnoreAspectRatio, true);
}

bool WgtPicture::isChecked() const
{
    // A blank cell keeps the check mark of its last person, so visibility has to count too. It
    // includes the parents: in a hidden window the result is false.
    return m_checkBox->isChecked() && m_checkBox->isVisible();
}
