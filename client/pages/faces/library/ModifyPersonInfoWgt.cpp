/*
 * Fills three text fields from a person record and sends the edited values to the service.
 * setModel() has to run first, since slotConfirm() does nothing while m_person is empty or no
 * current type is set. The ids are copied into m_person, so the record need not live on while the
 * operator types. A confirmed edit is bracketed by signalSending(true) and signalSending(false),
 * then reported through FaceManagerCenter and followed by signalClose().
 */
#include "pages/faces/library/ModifyPersonInfoWgt.h"

#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/RequestGuard.h"
#include "widgets/FormParts.h"

#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpressionValidator>

namespace {

// Eleven digits: a 1, then 3 to 9, then nine more. 13812345678 fits, while typing 12 is refused at
// the 2, because the validator turns down text that can no longer become a match.
constexpr auto phonePattern = "^(1[3-9][0-9]{9})$";
constexpr auto idNumberPattern = R"(^[1-9]\d{5}[1-9]\d{3}((0\d)|(1[0-2]))(([0|1|2]\d)|3[0-1])\d{3}([0-9]|X)+$)";

constexpr auto styles = R"(
#wgt_bg { background: white; border-radius: 4px; }
QLabel { font-family: "Microsoft YaHei"; font-size: 14px; color: #36414c; })";

} // namespace

ModifyPersonInfoWgt::ModifyPersonInfoWgt(QWidget *parent)
    : QWidget(parent)
    , m_name(form::named<QLineEdit>("lineEdit_Name"))
    , m_phone(form::named<QLineEdit>("lineEdit_Phone"))
    , m_idNumber(form::named<QLineEdit>("lineEdit_IdentifyCode"))
{
    setObjectName("ModifyPersonInfoWgt");
    setStyleSheet(styles);
    m_phone->setValidator(new QRegularExpressionValidator(QRegularExpression(phonePattern), this));
    m_idNumber->setValidator(new QRegularExpressionValidator(QRegularExpression(idNumberPattern), this));

    auto *column = form::column(form::panel(this, "wgt_bg", 11), 12, {81, 50, 80, 10});
    const auto addField = [=](const char *labelName, const QString &caption, QLineEdit *field, const QString &hint) {
        QLabel *label = faces::plainLabel(labelName, caption);
        label->setFixedWidth(80);
        field->setMinimumWidth(250);
        field->setFixedHeight(30);
        field->setPlaceholderText(hint);
        auto *row = form::row(nullptr, 6);
        row->addWidget(label);
        row->addWidget(field);
        column->addLayout(row);
    };
    addField("label_Name", tr("姓名："), m_name, tr("请输入姓名"));
    addField("label_Phone", tr("手机号："), m_phone, tr("请输入手机号"));
    addField("label_IdentifyCode", tr("身份证号："), m_idNumber, tr("请输入身份证号"));
    column->addStretch();
}

void ModifyPersonInfoWgt::setModel(JxSuspectModel *model)
{
    if (!model)
        return;
    m_person = Person{model->personId, model->orgId};
    m_name->setText(model->name);
    m_phone->setText(model->phone);
    m_idNumber->setText(model->idNumber);
}

void ModifyPersonInfoWgt::clear()
{
    // From here on slotConfirm() returns early, until setModel() brings the next person.
    m_person.reset();
    for (QLineEdit *field : {m_name, m_phone, m_idNumber})
        field->setText({}); // clear() could be undone
}

void ModifyPersonInfoWgt::slotConfirm()
{
    FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    if (!hub->m_pCurrentType || !m_person)
        return;
    // A local record: signalModifyPersonNameResp passes on its address, so a receiver may use it
    // only during the emit and has to copy what it keeps.
    JxSuspectModel edited;
    edited.personId = m_person->personId;
    edited.orgId = m_person->orgId;
    edited.name = m_name->text();
    edited.phone = m_phone->text();
    edited.idNumber = m_idNumber->text();

    // The widget may be deleted before modifyPerson() returns. The pointer is null then, and no
    // member or signal may be used any more.
    const QPointer<ModifyPersonInfoWgt> self(this);
    const RequestGuard guard;
    // Read before the request, because the current library may be another one when the answer is
    // there.
    const QString library = hub->getLibType();
    emit signalSending(true);
    const int result = JxNetManager::Instance()->modifyPerson(hub->m_pCurrentType->typeId, &edited, library);
    if (!self)
        return;
    // Comes before the guard is asked, so that the sending state also ends when nobody wants the
    // answer any more.
    emit signalSending(false);
    if (!guard.isWanted())
        return;
    // In the other library the same id may belong to somebody else.
    if (result != 0 || library == hub->getLibType())
        emit hub->signalModifyPersonNameResp(result, &edited);
    emit signalClose();
}

// A field only signals Return when its text fits its validator, but most people have no number here.
void ModifyPersonInfoWgt::keyPressEvent(QKeyEvent *event)
{
    if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter)
        slotConfirm();
    else
        QWidget::keyPressEvent(event);
}

void ModifyPersonInfoWgt::slotCancel()
{
    emit signalClose();
}
