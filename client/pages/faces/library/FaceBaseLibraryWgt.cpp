#include "pages/faces/library/FaceBaseLibraryWgt.h"

#include "core/QvDataCore.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "pages/faces/library/FaceListWgt.h"
#include "pages/faces/library/ModifyPersonInfoWgt.h"
#include "pages/faces/library/WgtAddAbnormalFace.h"
#include "restmgr/JxNetManager.h"
#include "restmgr/tools/Background.h"
#include "widgets/controls/JxPageNavigator.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/notices/CommonUi.h"

#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QStackedWidget>

#include <algorithm>
#include <utility>

namespace {

constexpr int pageSize = 16;

// The request for one page of persons, and its result.
struct PersonPage
{
    QString orgId;
    QString library;
    int typeId;
    QString keyword;
    int index;

    int result = 0;
    QString refusal = {};
    int total = 0;
    QVector<JxSuspectModel *> persons = {};

    // Falls back to the last page when the wanted one no longer exists.
    void fetch()
    {
        request();
        const int lastIndex = faces::pageCount(total, pageSize) - 1;
        if (result == 0 && persons.isEmpty() && lastIndex >= 0 && lastIndex < index) {
            index = lastIndex;
            request();
        }
    }

    void request()
    {
        result = JxNetManager::Instance()->fetchSuspectPersonList(orgId, index, pageSize, typeId, keyword, &total,
                                                                  &persons, library, &refusal);
    }
};

} // namespace

FaceBaseLibraryWgt::FaceBaseLibraryWgt(QWidget *parent) : QWidget(parent)
{
    initView();
    showEmptyState(true);
    initConnections();
}

FaceBaseLibraryWgt::~FaceBaseLibraryWgt()
{
    setCurrentType(nullptr);
    qDeleteAll(m_types);
}

void FaceBaseLibraryWgt::clear()
{
    m_typeRequests.cancel();
    clearTypes();
    m_keyword->setText({});
    m_navigator->setMaxPage(1, 1);
    showEmptyState(false);
    for (QPushButton *button : {m_addFace, m_deleteFace, m_deleteType, m_qrCode})
        button->setEnabled(false);

    faces::hideWindowsOf(this);
    if (m_pAddFaceDlg)
        m_pAddFaceDlg->content()->clear();
    if (m_pPersonEditor)
        m_pPersonEditor->clear();
}

void FaceBaseLibraryWgt::reloadData()
{
    FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    for (QPushButton *button : {m_addFace, m_deleteFace, m_qrCode})
        button->setEnabled(hub->isOwnOrg());
    clearTypes();
    m_library = hub->getLibType();

    const RequestGuard guard(this, m_typeRequests);
    QList<JxSuspectType *> types;
    QString refusal;
    int result = 0;
    const LoadingSign sign(tr("Data loading..."), this); // for the first page of persons, too
    waitForBackground([&, orgId = hub->getOrgId(), library = m_library] {
        result = JxNetManager::Instance()->fetchOrgTypeList(orgId, types, library, &refusal);
    });
    if (!guard.isWanted())
        return qDeleteAll(types);
    emit hub->signalGetSuspectTypes(types.toVector());
    if (result != 0)
        reportFailedFetch(refusal);
}

void FaceBaseLibraryWgt::slotGetSuspectTypes(QVector<JxSuspectType *> types)
{
    clearTypes();
    m_types = types;
    if (!m_types.isEmpty())
        return fillTypeCombo();
    showEmptyState(true);
    m_navigator->setMaxPage(1, 1);
    m_deleteType->setEnabled(false);
    m_qrCode->setEnabled(false);
}

void FaceBaseLibraryWgt::clearTypes()
{
    setCurrentType(nullptr);
    qDeleteAll(std::exchange(m_types, {}));
    m_typeBox->clear();
    if (m_pAddFaceDlg) // it offers the old types
        m_pAddFaceDlg->hide();
}

// The current type stays: the operator may have gone on during the upload that has added another. Without one the first
// is selected, but only after the box is complete, since selecting waits for its persons.
void FaceBaseLibraryWgt::fillTypeCombo()
{
    {
        const QSignalBlocker blocker(m_typeBox);
        m_typeBox->clear();
        for (const JxSuspectType *type : qAsConst(m_types))
            m_typeBox->addItem(type->typeName);
        m_typeBox->setCurrentIndex(qMax(0, m_types.indexOf(m_pCurrentType)));
    }
    if (!m_pCurrentType)
        OnComboBoxChanged(0);
}

void FaceBaseLibraryWgt::setCurrentType(JxSuspectType *type)
{
    m_personRequests.cancel();
    m_cards->clear();
    if (m_pPersonEditor) // it would save its person into the new type
        m_pPersonEditor->window()->hide();
    m_pCurrentType = FaceManagerCenter::Instance()->m_pCurrentType = type;
}

JxSuspectType *FaceBaseLibraryWgt::findType(int typeId) const
{
    const auto found =
        std::find_if(m_types.begin(), m_types.end(), [=](const JxSuspectType *type) { return type->typeId == typeId; });
    return found == m_types.end() ? nullptr : *found;
}

void FaceBaseLibraryWgt::OnComboBoxChanged(int index)
{
    if (index < 0 || index >= m_types.size())
        return;
    m_keyword->clear();
    setCurrentType(m_types[index]);
    m_deleteType->setEnabled(m_pCurrentType->orgId == QvDataCore::Instance()->GetManagerOrgId());
    m_qrCode->setEnabled(FaceManagerCenter::Instance()->isOwnOrg());
    fetchPersonPage(m_pCurrentType->typeId, {}, 0, tr("Data loading..."));
}

void FaceBaseLibraryWgt::slot_pageNavigatorChanged(int pageNum)
{
    if (m_pCurrentType)
        fetchPersonPage(m_pCurrentType->typeId, m_keyword->text(), pageNum - 1, tr("Data loading..."));
}

void FaceBaseLibraryWgt::slot_searchLibraries()
{
    if (!m_pCurrentType)
        return;
    m_navigator->setCurrentPage(1); // also for a change that ends before the response comes
    fetchPersonPage(m_pCurrentType->typeId, m_keyword->text(), 0, tr("search..."));
}

void FaceBaseLibraryWgt::refetchPersonPage()
{
    slot_pageNavigatorChanged(m_navigator->currentPage());
}

void FaceBaseLibraryWgt::fetchPersonPage(int typeId, const QString &keyword, int pageIndex, const QString &loadingText)
{
    FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    const RequestGuard guard(this, m_personRequests);
    m_cards->stopLoadingPhotos();
    PersonPage page{hub->getOrgId(), m_library, typeId, keyword, pageIndex};
    RunTaskInside(loadingText, this, [&] { page.fetch(); });
    if (!guard.isWanted())
        return qDeleteAll(page.persons);
    emit hub->signalGetSuspectList(page.index, page.total, page.persons);
    if (page.result != 0) {
        m_navigator->setFailedPage(page.index + 1);
        reportFailedFetch(page.refusal);
    } else if (page.total == 0) {
        m_navigator->setMaxPage(1, 1);
    }
}

void FaceBaseLibraryWgt::slotGetSuspectList(int pageIndex, int total, QVector<JxSuspectModel *> persons)
{
    if (persons.isEmpty())
        showEmptyState(true);
    else
        showPersonPage(persons, faces::pageCount(total, pageSize), pageIndex + 1);
}

void FaceBaseLibraryWgt::showPersonPage(const QVector<JxSuspectModel *> &persons, int pages, int current)
{
    showEmptyState(false);
    m_navigator->setMaxPage(pages, current);
    m_cards->setModels(persons);
    m_cards->relayout();
}

void FaceBaseLibraryWgt::showEmptyState(bool empty)
{
    if (!empty)
        return m_pages->setCurrentWidget(m_cards);
    m_cards->clear(); // checked cards that nobody sees could still be deleted
    m_emptyTip->setText(m_keyword->text().isEmpty()
                            ? tr("currently there is no face in the base database, please upload face photos first")
                            : tr("no data temporarily"));
    m_pages->setCurrentWidget(m_emptyTip);
}

// The page is empty now. Its tip must not ask for photos that the library may already have.
void FaceBaseLibraryWgt::reportFailedFetch(const QString &refusal)
{
    const QString text = faces::failedFetchText(refusal);
    m_emptyTip->setText(text);
    emit signalshowToast(text);
}

// A toast or box of the page itself would lie beneath the open upload dialog.
QWidget *FaceBaseLibraryWgt::noticeParent()
{
    return m_pAddFaceDlg && m_pAddFaceDlg->isVisible() ? m_pAddFaceDlg : static_cast<QWidget *>(this);
}

void FaceBaseLibraryWgt::slot_showToast(QString toast)
{
    ShowToast(ToastWarning, toast, noticeParent());
}
