#include "core/QvDataCore.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "pages/faces/library/FaceBaseLibraryWgt.h"
#include "pages/faces/library/FaceDlgQRCode.h"
#include "pages/faces/library/FaceListWgt.h"
#include "pages/faces/library/ModifyPersonInfoWgt.h"
#include "pages/faces/library/WgtAddAbnormalFace.h"
#include "restmgr/JxNetManager.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <Fennick/WgtPopupTopBottom.h>

#include <QPushButton>

// Adding, editing and deleting persons and types.

namespace {

constexpr int networkTimeout = 6;
constexpr int tooManyTypes = 9208;
constexpr int typeExists = 9209;

// Sends photos one by one into a type, which it creates first if that is new.
struct PhotoUpload
{
    QStringList paths;
    PersonType type;
    bool isNewType;
    QString library;

    int creationResult = 0;
    QStringList uploadedPaths = {};
    QStringList uploadedNames = {};
    QStringList refusals = {};
    QHash<QString, QString> reasons = {}; // of the refusals, by path

    void run(const RequestGuard &guard)
    {
        JxNetManager *const manager = JxNetManager::Instance();
        if (isNewType)
            creationResult = manager->addOrgType(type.typeName, &type.typeId, library);
        for (const QString &path : qAsConst(paths)) {
            if (creationResult != 0 || !guard.isWanted())
                return;
            const QString name = path.section('/', -1).section('.', 0, 0);
            QString reason;
            if (manager->addPerson(type.typeId, path, name, library, &reason) == 0) {
                uploadedPaths.append(path);
                uploadedNames += name;
            } else {
                if (reason.isEmpty()) // there was no response
                    reason = faces::networkFailureText();
                refusals += name + " (" + reason + ')';
                reasons[path] = reason;
            }
        }
    }

    QString summary() const
    {
        if (creationResult == networkTimeout)
            return faces::networkFailureText();
        if (creationResult == tooManyTypes)
            return FaceBaseLibraryWgt::tr("error9208");
        if (creationResult == typeExists)
            return type.typeName + FaceBaseLibraryWgt::tr("error9209");
        if (creationResult != 0)
            return FaceBaseLibraryWgt::tr("errorOther");

        QStringList sentences;
        if (isNewType)
            sentences << FaceBaseLibraryWgt::tr("添加自定义类型“%1”成功").arg(type.typeName);
        if (!uploadedNames.isEmpty())
            sentences << FaceBaseLibraryWgt::tr("Photos added: %1.").arg(uploadedNames.join(", "));
        if (!refusals.isEmpty())
            sentences << FaceBaseLibraryWgt::tr("Photos not added: %1.").arg(refusals.join(", "));
        return sentences.join(' ');
    }
};

} // namespace

void FaceBaseLibraryWgt::on_pBtn_addFace_clicked()
{
    if (!m_pAddFaceDlg) {
        m_pAddFaceDlg = new WgtModalBase<WgtAddAbnormalFace>(this);
        connect(m_pAddFaceDlg->content(), &WgtAddAbnormalFace::signaldidConfirmAddFaces, this,
                &FaceBaseLibraryWgt::slot_didConfirmAddFaces);
    }
    m_uploadForms.cancel();
    m_pAddFaceDlg->content()->setSuspectTypes(m_types, m_pCurrentType);
    ShowOverlayOn(m_pAddFaceDlg, window());
}

void FaceBaseLibraryWgt::slot_didConfirmAddFaces(QStringList filePaths, PersonType type)
{
    const RequestGuard guard(this), isFormOpen(this, m_uploadForms);
    PhotoUpload upload{filePaths, type, !findType(type.typeId), m_library};
    WgtAddAbnormalFace *const dialog = m_pAddFaceDlg->content();
    dialog->setSending(true);
    ++FaceManagerCenter::Instance()->m_photoUploads;
    RunTaskInside(tr("Data loading..."), m_pAddFaceDlg, [&] { upload.run(guard); });
    --FaceManagerCenter::Instance()->m_photoUploads;
    if (!guard.isWanted())
        return;
    if (isFormOpen.isWanted())
        dialog->setSending(false);
    if (upload.creationResult != 0)
        return emit signalshowToast(upload.summary());

    if (isFormOpen.isWanted()) {
        const bool isComplete = dialog->showResult(upload.uploadedPaths, upload.reasons);
        if (upload.isNewType)
            dialog->setCreatedType(upload.type);
        if (isComplete)
            emit dialog->signalClose();
    }
    emit signalshowToast(upload.summary());

    // The operator may have gone on to another library or organisation.
    FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    if (upload.library != m_library || !hub->isOwnOrg())
        return;
    if (upload.isNewType && !findType(upload.type.typeId)) {
        auto *created = new JxSuspectType;
        created->typeId = upload.type.typeId;
        created->typeName = upload.type.typeName;
        created->orgId = QvDataCore::Instance()->GetManagerOrgId();
        m_types.append(created);
        emit hub->signalreloadSuspectTypes();
    }
    if (guard.isWanted())
        emit hub->signalfacePicturesDidUploaded(upload.type.typeId);
}

void FaceBaseLibraryWgt::slot_facePicturesDidUploaded(int typeId)
{
    if (m_pCurrentType && m_pCurrentType->typeId == typeId)
        refetchPersonPage();
}

void FaceBaseLibraryWgt::on_pBtn_deleteFace_clicked()
{
    if (m_cards->selectedModels().isEmpty())
        return ShowToast(ToastWarning, tr("Cannot select none"), this);
    const RequestGuard guard(this);
    const int choice =
        ShowMessageBox(MessageWarning, tr("Tips"), tr("Are you sure to delete select face picture?"), nullptr);
    if (choice == MessageConfirmed && guard.isWanted())
        deleteSelectedFaces();
}

void FaceBaseLibraryWgt::deleteSelectedFaces()
{
    QStringList personIds;
    for (const JxSuspectModel *person : m_cards->selectedModels())
        personIds.append(person->personId);
    if (!m_pCurrentType || personIds.isEmpty()) // the cards may have been replaced during the question
        return;

    const RequestGuard guard(this);
    const int typeId = m_pCurrentType->typeId;
    const QString library = m_library;
    m_deleteFace->setEnabled(false);
    int result = 0;
    RunTaskInside(tr("Data loading..."), this,
                  [&] { result = JxNetManager::Instance()->deletePersons(typeId, personIds, library); });
    if (!guard.isWanted())
        return;
    m_deleteFace->setEnabled(FaceManagerCenter::Instance()->isOwnOrg());
    if (result != 0)
        reportFailedChange(result, tr("Delete failure"));
    else if (library == m_library)
        slot_facePicturesDidUploaded(typeId);
}

void FaceBaseLibraryWgt::on_pBtn_DeleteType_clicked()
{
    if (!m_pCurrentType) {
        ShowMessageBox(MessageWarning, tr("Tips"), tr("Please select a category first."), nullptr, false);
        return;
    }
    const RequestGuard guard(this);
    const QPointer<JxSuspectType> type = m_pCurrentType;
    const int choice = ShowMessageBox(MessageWarning, tr("Tips"), tr("Are you sure to delete this type?"), nullptr);
    if (choice != MessageConfirmed || !guard.isWanted() || !type || type != m_pCurrentType)
        return;

    const QString orgId = type->orgId, library = m_library;
    m_deleteType->setEnabled(false);
    const int result = JxNetManager::Instance()->deleteOrgType(orgId, type->typeId, library);
    if (!guard.isWanted())
        return;
    if (type && type == m_pCurrentType)
        m_deleteType->setEnabled(true);
    if (result != 0)
        reportFailedChange(result, tr("Delete failure"));
    else if (library == m_library)
        reloadData();
}

void FaceBaseLibraryWgt::generate_qrcode()
{
    if (!m_pCurrentType)
        return;
    if (!m_pQRCodeDlg) {
        m_pQRCodeDlg = new WgtModalBase<FaceDlgQRCode>(this);
        // Meanwhile people may have added themselves with the code.
        connect(m_pQRCodeDlg->content(), &FaceDlgQRCode::signalClose, this, &FaceBaseLibraryWgt::refetchPersonPage);
    }
    m_pQRCodeDlg->content()->generateQRCode(m_pCurrentType->orgId, m_pCurrentType->typeId, m_pCurrentType->typeName,
                                            m_library);
    ShowOverlayOn(m_pQRCodeDlg, window());
}

void FaceBaseLibraryWgt::slotShowPersonNameModifyWgt(JxSuspectModel *model)
{
    if (!m_pPersonEditor) {
        using Popup = Fennick::WgtPopupTopBottom;
        Popup *const popup = (new WgtModalBase<Popup>(this))->content();
        m_pPersonEditor = new ModifyPersonInfoWgt(popup->getCenterParentWgt());
        popup->setCenterWgt(m_pPersonEditor);
        popup->setWgtSize({680, 490});
        popup->setMinimumSize(680, 490); // the frame's layout would shrink it
        popup->setWgtTitleText(tr("PersonInfo edit"));
        connect(popup, &Popup::signalCancel, m_pPersonEditor, &ModifyPersonInfoWgt::slotCancel);
        connect(popup, &Popup::signalConfirm, m_pPersonEditor, &ModifyPersonInfoWgt::slotConfirm);
        connect(m_pPersonEditor, &ModifyPersonInfoWgt::signalClose, popup, &Popup::signalClose);
        connect(m_pPersonEditor, &ModifyPersonInfoWgt::signalSending, popup, &QWidget::setDisabled);
    }
    m_pPersonEditor->setModel(model);
    ShowOverlayOn(m_pPersonEditor->window(), window());
}

void FaceBaseLibraryWgt::slotModifyPersonNameResp(int iRet, JxSuspectModel *model)
{
    if (iRet == 0)
        m_cards->updateModel(model);
    else
        reportFailedChange(iRet, tr("Modify failure"));
}

void FaceBaseLibraryWgt::reportFailedChange(int result, const QString &text)
{
    emit signalshowToast(result == networkTimeout ? faces::networkFailureText() : text);
}
