#pragma once

#include "restmgr/RequestGuard.h"
#include "restmgr/faces/JxSuspectAlertModel.h"

#include <QModelIndex>
#include <QWidget>

class FaceAlertDlg;
class FaceRecordHeaderView;
class FaceTableModel;
class ListPictures;
class JxPageNavigator;
class QCalendarDateTimeEdit;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QStackedWidget;
class WgtDownloadAlreadySave;

// Lists, filters, deletes and exports the recognition records of the organisation that FaceManagerCenter names.
class FaceRecordWgt : public QWidget
{
    Q_OBJECT

public:
    explicit FaceRecordWgt(QWidget *parent = nullptr);

    // Sets the time range to today and the navigator to its first page.
    void resetSearchCondition();

    // Pages count from 0.
    void fetchData(int page);

    // Forgets all records, closes the dialogs and drops the pending requests.
    void clear();
    void clearFilters();

signals:
    // The page's table takes ownership of the records.
    void signalFetchSuspectRecords(QList<JxSuspectAlertModel *> list, int size, int page, int total);
    void signalCheckedException(QString msg);

private slots:
    void on_pBtn_search_clicked();
    void on_pBtn_downloadRecord_clicked();
    void on_pBtn_deleteRecord_clicked();
    void slot_didSelected(QModelIndex index);
    void slot_didClickedShowDetailBtn(QModelIndex index);
    void slot_didClickedDeleteBtn(QModelIndex index);
    void slot_didSelectedAll(bool isSelected);
    void slot_pageNavigatorChanged(int pageNum);
    void slotFetchSuspectRecords(QList<JxSuspectAlertModel *> list, int size, int page, int total);
    void slot_baseTypeSearchCurrentIndexChanged(int index);
    void slot_ExceptionHandler(QString msg);

private:
    struct Criteria
    {
        QString strOrgId;
        qint64 nfromTime;
        qint64 nToTime;
        QString strSearch;
        QString searchBaseType;
        QString searchTypeName;
        int searchCondition; // 0 all, 1 unidentified, 2 identified
    };

    void createForm();
    QWidget *createToolbar();
    QWidget *createTable();

    Criteria m_search_condition() const;
    void fetchPage(int page, const QString &loadingText);
    void loadPictures(const QList<JxSuspectAlertModel *> &records);
    void deleteRecords(const QList<JxSuspectAlertModel *> &records);
    void updateHeaderState();
    void updateSelectionState();
    void showEmptyTip(bool empty);
    void showSavedNotice(const QString &path);

    QCalendarDateTimeEdit *m_fromTime;
    QCalendarDateTimeEdit *m_toTime;
    QLineEdit *m_name;
    QComboBox *m_libraryBox;
    QComboBox *m_typeBox;
    QComboBox *m_conditionBox;
    QPushButton *m_export;
    QPushButton *m_delete;
    QStackedWidget *m_pages;
    QLabel *m_emptyTip;
    JxPageNavigator *m_navigator;
    WgtDownloadAlreadySave *m_savedNotice;
    FaceTableModel *m_model;
    FaceRecordHeaderView *m_header;
    ListPictures *m_pictures;
    FaceAlertDlg *m_details = nullptr;           // created on first use, in a frame that the page owns
    QPointer<JxSuspectAlertModel> m_shownRecord; // in m_details

    bool m_isDeleting = false;
    RequestSeries m_recordRequests;
    RequestSeries m_typeRequests;
};
