/*
 * Runs the record page: it reads the filters, fetches one page of records, hands them to the table
 * model and then loads their pictures. Fetching, deleting and exporting wait for the service while
 * the page may be cleared or refilled, so after each wait a RequestGuard is asked whether the
 * result is still wanted. Record pointers do not survive a refill, so ids are what is carried
 * across a wait. Pages count from 0 here and from 1 in the navigator. Selection is kept in the
 * records themselves, and updateSelectionState() brings the header and the delete button in line
 * with it.
 */
#include "pages/faces/records/FaceRecordWgt.h"

#include "core/QvCore.h"
#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/FacePageTools.h"
#include "pages/faces/ListPictures.h"
#include "pages/faces/records/FaceAlertDlg.h"
#include "pages/faces/records/FaceRecordHeaderView.h"
#include "pages/faces/records/FaceTableModel.h"
#include "restmgr/JxNetManager.h"
#include "video/toolbar/notices/WgtDownloadAlreadySave.h"
#include "widgets/controls/JxPageNavigator.h"
#include "widgets/frames/RunWithLoading.h"
#include "widgets/frames/WgtModalBase.h"
#include "widgets/notices/CommonUi.h"
#include "widgets/pickers/FilePickers.h"
#include "widgets/pickers/QCalendarDateTimeEdit.h"

#include <PlatformPush/QvGrpc.h>
#include <Tervain/Logger.h>

#include <QComboBox>
#include <QLabel>
#include <QPushButton>
#include <QStackedWidget>

namespace {

constexpr int pageSize = 20;

// Empty for the entry that stands for both libraries.
QString libraryOfEntry(int index)
{
    // The indexes follow the order in which createToolbar() fills the library box.
    return index == 1 ? "white" : index == 2 ? "suspect" : "";
}

// Keeps a word's letters from being read as fields of a date format.
QString quoted(QString word)
{
    // A quote inside the word is doubled, as date formats require: o'clock becomes 'o''clock'.
    return '\'' + word.replace('\'', "''") + '\'';
}

QStringList idsOf(const QList<JxSuspectAlertModel *> &records)
{
    QStringList ids;
    for (const JxSuspectAlertModel *record : records)
        ids.append(record->id);
    return ids;
}

} // namespace

FaceRecordWgt::FaceRecordWgt(QWidget *parent) : QWidget(parent)
{
    setObjectName("FaceRecordWgt");
    // Comes first, since the calls below use the widgets that it creates.
    createForm();
    qRegisterMetaType<QList<JxSuspectAlertModel *>>("QList<JxSuspectAlertModel*>");
    connect(this, &FaceRecordWgt::signalFetchSuspectRecords, this, &FaceRecordWgt::slotFetchSuspectRecords);
    connect(this, &FaceRecordWgt::signalCheckedException, this, &FaceRecordWgt::slot_ExceptionHandler);
    resetSearchCondition();
    showEmptyTip(false);
}

void FaceRecordWgt::resetSearchCondition()
{
    m_navigator->setMaxPage(1, 1);
    // With untranslated words the format is yyyy'year'MM'month'dd'day' HH:mm:ss.
    const QString format =
        QString("yyyy%1MM%2dd%3 HH:mm:ss").arg(quoted(tr("year")), quoted(tr("month")), quoted(tr("day")));
    m_fromTime->setDisplayFormat(format);
    m_toTime->setDisplayFormat(format);
    // Read once, so both ends of the range lie on the same day even at midnight.
    const QDateTime now = QDateTime::currentDateTime();
    m_fromTime->setDateTime(now.date().startOfDay());
    m_toTime->setDateTime(now);
    slot_didSelectedAll(false);
}

void FaceRecordWgt::clear()
{
    m_recordRequests.cancel();
    // deleteRecords() leaves the flag set when its result is no longer wanted. Without this reset
    // no later deletion would start.
    m_isDeleting = false;
    // Must precede clearRecords(): the picture callbacks write into the records.
    m_pictures->stop();
    m_model->clearRecords();
    m_navigator->setMaxPage(1, 1);
    updateSelectionState();
    showEmptyTip(false);
    if (m_details)
        m_details->slotClose();
    faces::hideWindowsOf(this);
    m_savedNotice->hide();
}

void FaceRecordWgt::clearFilters()
{
    m_name->setText({});
    // A change to entry 0 also empties the type box, through
    // slot_baseTypeSearchCurrentIndexChanged().
    m_libraryBox->setCurrentIndex(0);
    m_conditionBox->setCurrentIndex(0);
}

FaceRecordWgt::Criteria FaceRecordWgt::m_search_condition() const
{
    // The values follow the order of the members of Criteria. The first entry of the type box is a
    // caption, so it is sent as an empty name.
    return {FaceManagerCenter::Instance()->getOrgId(),
            m_fromTime->getDateTime().toMSecsSinceEpoch(),
            m_toTime->getDateTime().toMSecsSinceEpoch(),
            m_name->text(),
            libraryOfEntry(m_libraryBox->currentIndex()),
            m_typeBox->currentIndex() > 0 ? m_typeBox->currentText() : QString(),
            m_conditionBox->currentIndex()};
}

void FaceRecordWgt::fetchData(int page)
{
    const Criteria criteria = m_search_condition();
    Log::info("FaceRecordWgt::fetchData", "nfromTime {} nToTime {}", criteria.nfromTime, criteria.nToTime);
    fetchPage(page, tr("Data loading..."));
}

void FaceRecordWgt::slot_pageNavigatorChanged(int pageNum)
{
    // Page 3 of the navigator is page 2 of the request.
    fetchData(pageNum - 1);
}

void FaceRecordWgt::on_pBtn_search_clicked()
{
    m_navigator->setCurrentPage(1); // also for a deletion that ends before the response comes
    fetchPage(0, tr("searching..."));
}

void FaceRecordWgt::fetchPage(int page, const QString &loadingText)
{
    const RequestGuard guard(this, m_recordRequests);
    // The records that these pictures belong to are about to be replaced.
    m_pictures->stop();
    // Copied before the wait, so that a second request uses the same filters even if the user has
    // edited them meanwhile.
    const Criteria criteria = m_search_condition();
    QList<JxSuspectAlertModel *> records;
    int total = 0, result = 0;
    QString refusal;
    // May run twice, so the total of the first attempt is reset.
    const auto request = [&] {
        total = 0;
        result = JxNetManager::Instance()->fetchSuspectRecords(
            criteria.strOrgId, criteria.nfromTime, criteria.nToTime, criteria.strSearch, criteria.searchBaseType,
            criteria.searchTypeName, criteria.searchCondition, page, pageSize, &records, &total);
    };
    // The task fills this function's locals by reference; they are read after RunTaskInside() has
    // returned.
    RunTaskInside(loadingText, this, [&] {
        try {
            request();
            const int lastPage = faces::pageCount(total, pageSize) - 1;
            // A page beyond the end is replaced by the last one. If page 2 is asked for but 40
            // records remain, they fill pages 0 and 1, so page 1 is fetched instead.
            if (result == 0 && records.isEmpty() && lastPage >= 0 && lastPage < page) { // it has been deleted
                page = lastPage;
                request();
            }
        } catch (const JxNetServiceError &error) {
            // From here on an exception is handled like a failure that the service returned.
            result = -1;
            refusal = error.what();
        }
    });
    // No table has taken the records yet, so they are freed here.
    if (!guard.isWanted())
        return qDeleteAll(records);
    if (result != 0)
        emit signalCheckedException(refusal);
    // Set before the signal, because its slot decides whether the tip is shown.
    m_emptyTip->setText(result != 0 ? faces::failedFetchText(refusal) : tr("no data temporarily"));
    emit signalFetchSuspectRecords(records, pageSize, page, total);
    // Follows the signal, whose slot sets the navigator to an ordinary page.
    if (result != 0)
        m_navigator->setFailedPage(page + 1);
}

void FaceRecordWgt::slotFetchSuspectRecords(QList<JxSuspectAlertModel *> list, int size, int page, int total)
{
    // Collected before clearRecords(), after which the old records can't be asked any more.
    const QStringList selectedIds = idsOf(m_model->selectedRecords());
    m_model->clearRecords();
    m_model->appendRecords(list);
    for (JxSuspectAlertModel *record : m_model->recordsWithIds(selectedIds))
        record->isSelected = true; // it is still there after the deletion of others
    loadPictures(list);
    m_navigator->setMaxPage(faces::pageCount(total, size), page + 1);
    updateSelectionState();
    showEmptyTip(total == 0);
}

// In the order of the rows: what the camera saw, then the person whom it may be.
void FaceRecordWgt::loadPictures(const QList<JxSuspectAlertModel *> &records)
{
    std::vector<ListPictures::Picture> pictures;
    for (JxSuspectAlertModel *record : records) {
        const auto add = [&](const QString &url, QPixmap &picture, qint64 &size) {
            // The callback holds references to fields of the record, so loading must be stopped
            // before the record is deleted.
            pictures.push_back({url, record, [=, &picture, &size](const QPixmap &loaded, qint64 fileSize) {
                                    picture = loaded;
                                    size = fileSize;
                                    m_model->refresh(record);
                                    // Pictures can arrive after the details were opened.
                                    // m_shownRecord is set only once m_details exists, so no check
                                    // for null is needed.
                                    if (m_shownRecord == record)
                                        m_details->showPictures(*record);
                                }});
        };
        add(record->picUrl, record->picture, record->pictureSize);
        add(record->suspectPicUrl, record->suspectPicture, record->suspectPictureSize);
    }
    m_pictures->load(pictures);
}

void FaceRecordWgt::slot_ExceptionHandler(QString msg)
{
    const QString text = msg == faces::permissionDenied ? tr("Download failed, user does not have this permission")
                                                        : faces::failedFetchText(msg);
    ShowToast(ToastWarning, text, this);
}

void FaceRecordWgt::showEmptyTip(bool empty)
{
    // The table was added to the stack first and the tip second.
    m_pages->setCurrentIndex(empty ? 1 : 0);
}

void FaceRecordWgt::slot_baseTypeSearchCurrentIndexChanged(int index)
{
    const RequestGuard guard(this, m_typeRequests);
    m_typeBox->clear();
    m_typeBox->addItem(tr("底库类目"));
    const QString library = libraryOfEntry(index);
    // The entry for both libraries offers no types, so the caption stays alone and nothing is
    // requested.
    if (library.isEmpty())
        return;

    const QString orgId = FaceManagerCenter::Instance()->getOrgId();
    QList<JxSuspectType *> types;
    QString refusal;
    const int result = JxNetManager::Instance()->fetchOrgTypeList(orgId, types, library, &refusal);
    // clear() cancels the record requests but not this series, so a change of organisation during
    // the wait is detected by comparing the ids.
    if (guard.isWanted() && orgId == FaceManagerCenter::Instance()->getOrgId()) {
        if (result != 0)
            slot_ExceptionHandler(refusal);
        for (const JxSuspectType *type : qAsConst(types))
            m_typeBox->addItem(type->typeName);
    }
    // The box has copied the names, and the list is freed whether or not it was wanted.
    qDeleteAll(types);
}

void FaceRecordWgt::slot_didSelected(QModelIndex index)
{
    JxSuspectAlertModel *const record = FaceTableModel::recordAt(index);
    record->isSelected = !record->isSelected;
    m_model->refresh();
    updateSelectionState();
}

void FaceRecordWgt::slot_didSelectedAll(bool isSelected)
{
    m_model->setAllSelected(isSelected);
    updateSelectionState();
}

void FaceRecordWgt::updateSelectionState()
{
    updateHeaderState();
    m_delete->setEnabled(!m_model->selectedRecords().isEmpty());
}

void FaceRecordWgt::updateHeaderState()
{
    m_header->setCheckState(m_model->isAllSelected(), FaceManagerCenter::Instance()->isOwnOrg());
}

void FaceRecordWgt::on_pBtn_deleteRecord_clicked()
{
    deleteRecords(m_model->selectedRecords());
}

void FaceRecordWgt::slot_didClickedDeleteBtn(QModelIndex index)
{
    // Deletes this row alone, whatever else is selected.
    deleteRecords({FaceTableModel::recordAt(index)});
}

// The table may be replaced during each wait, so the records are looked up again by their ids.
void FaceRecordWgt::deleteRecords(const QList<JxSuspectAlertModel *> &records)
{
    const FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    if (!hub->isOwnOrg() || m_isDeleting) // a second press would delete the same records again
        return;
    if (records.isEmpty())
        return ShowToast(ToastWarning, tr("Cannot select none"), this);

    const RequestGuard guard(this);
    // Taken before the question is shown, because the records may be gone when it is answered.
    QStringList ids = idsOf(records);
    const int choice = ShowMessageBox(MessageWarning, tr("Tips"), tr("Are you sure to delete those records?"), nullptr);
    // The organisation may have changed while the question was open.
    if (choice != MessageConfirmed || !guard.isWanted() || !hub->isOwnOrg())
        return;
    // Leaves out records that are no longer in the table.
    ids = idsOf(m_model->recordsWithIds(ids));
    if (ids.isEmpty())
        return;

    int result = 0;
    m_isDeleting = true;
    // The organisation's id is captured when the task is created, so it stays the same for the
    // whole request.
    RunTaskInside(tr("deleting..."), this, [&, orgId = hub->getOrgId()] {
        result = JxNetManager::Instance()->deleteSuspectRecords(orgId, ids);
    });
    if (!guard.isWanted())
        return;
    m_isDeleting = false;
    if (result != 0)
        return ShowToast(ToastError, tr("delete failed"), this);
    m_model->removeRecords(m_model->recordsWithIds(ids));
    // If the deletion emptied the last page, fetchPage() steps back to the one before.
    fetchData(m_navigator->currentPage() - 1); // the records of the next page have moved up
}

void FaceRecordWgt::slot_didClickedShowDetailBtn(QModelIndex index)
{
    if (!m_details) {
        m_details = (new WgtModalBase<FaceAlertDlg>(this))->content();
        const QvGrpc *const push = Base::CSingleton<QvGrpc>::Instance();
        // A new alarm closes the details, and so does the loss of the session.
        connect(push, &QvGrpc::signalShowAlarm, m_details, &FaceAlertDlg::slotClose);
        connect(push, &QvGrpc::signaluserDidKicked, m_details, &FaceAlertDlg::slotClose);
        connect(QvCore::Instance(), &QvCore::signalKickout, m_details, &FaceAlertDlg::slotClose);
        // Pictures that load after closing are then no longer sent to the dialog.
        connect(m_details, &FaceAlertDlg::signalClose, this, [this] { m_shownRecord.clear(); });
    }
    // The frame is laid over the window first, because the dialog places itself in the middle of
    // it.
    ShowOverlayOn(m_details->parentWidget()->window(), window());
    m_shownRecord = FaceTableModel::recordAt(index);
    m_details->showAlarmInfo(m_shownRecord);
}

void FaceRecordWgt::on_pBtn_downloadRecord_clicked()
{
    // The page may be destroyed during the waits below, and then m_export could not be read; this
    // pointer turns null instead.
    const QPointer<QPushButton> button = m_export;
    const RequestGuard guard(this);
    const QString suggestion = faces::startFolder() + '/' + tr("recordFileName") + ".xls";
    const QString path = pickSavePath(this, tr("Save download file to:"), suggestion, tr("Files (*.xls)"), "xls");
    if (path.isEmpty() || !guard.isWanted())
        return;

    // Read after the path was chosen. No page number is passed, so the export is not limited to
    // the page on display.
    const Criteria criteria = m_search_condition();
    QString refusal;
    button->setEnabled(false);
    const int result = JxNetManager::Instance()->downloadSuspectRecordList(
        criteria.strOrgId, criteria.nfromTime, criteria.nToTime, criteria.strSearch, criteria.searchBaseType,
        criteria.searchTypeName, criteria.searchCondition, path, &refusal);
    // Comes before the guard is asked, or the button would stay disabled when the result is no
    // longer wanted.
    if (button)
        button->setEnabled(true);
    if (!guard.isWanted())
        return;
    if (result == 0)
        showSavedNotice(path);
    else if (refusal == faces::permissionDenied)
        slot_ExceptionHandler(refusal);
    else
        ShowToast(ToastError, tr("Download failed, error code (%1)").arg(result), this);
}

void FaceRecordWgt::showSavedNotice(const QString &path)
{
    m_savedNotice->setFilePath(path);
    m_savedNotice->move(m_navigator->pos()); // the page numbers are in its middle
    m_savedNotice->raise();
    m_savedNotice->showWithTimer();
}
