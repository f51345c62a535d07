#pragma once

#include "pages/faces/library/PersonType.h"
#include "restmgr/RequestGuard.h"
#include "restmgr/faces/JxSuspectModel.h"
#include "restmgr/faces/JxSuspectType.h"
#include "widgets/frames/WgtModalBase.h"

#include <QVector>
#include <QWidget>

class FaceDlgQRCode;
class FaceListWgt;
class JxPageNavigator;
class ModifyPersonInfoWgt;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;
class QStackedWidget;
class WgtAddAbnormalFace;

// Manages the persons of the library that FaceManagerCenter names, one person type at a time.
//
// The cards always belong to the current type: changing the type removes them and drops the requests for them.
// Tasks work on copies; their results are checked and announced on the GUI thread.
class FaceBaseLibraryWgt : public QWidget
{
    Q_OBJECT

public:
    explicit FaceBaseLibraryWgt(QWidget *parent = nullptr);
    ~FaceBaseLibraryWgt() override;

    void reloadData();

    // Forgets all types and persons, closes the dialogs and drops the pending requests.
    void clear();

public slots:
    void OnComboBoxChanged(int index);
    void on_pBtn_addFace_clicked();
    void on_pBtn_deleteFace_clicked();
    void on_pBtn_DeleteType_clicked();
    void slot_showToast(QString toast);
    void slot_didConfirmAddFaces(QStringList filePaths, PersonType type);
    void slot_facePicturesDidUploaded(int typeId);
    void slot_pageNavigatorChanged(int pageNum);
    void slotGetSuspectTypes(QVector<JxSuspectType *> types);
    void slotModifyPersonNameResp(int iRet, JxSuspectModel *model);
    void slotShowPersonNameModifyWgt(JxSuspectModel *model);
    void slot_searchLibraries();
    void generate_qrcode();
    void slotGetSuspectList(int pageIndex, int total, QVector<JxSuspectModel *> persons);

signals:
    void signalshowToast(QString toast);

private:
    void initView();
    QWidget *createToolbar();
    void initConnections();

    void clearTypes();
    void fillTypeCombo();
    void setCurrentType(JxSuspectType *type);
    JxSuspectType *findType(int typeId) const;

    void fetchPersonPage(int typeId, const QString &keyword, int pageIndex, const QString &loadingText);
    void refetchPersonPage();
    void showPersonPage(const QVector<JxSuspectModel *> &persons, int pages, int current);
    void showEmptyState(bool empty);

    void deleteSelectedFaces();
    QWidget *noticeParent();
    void reportFailedChange(int result, const QString &text);
    void reportFailedFetch(const QString &refusal);

    QComboBox *m_typeBox;
    QPushButton *m_deleteType;
    QPushButton *m_qrCode;
    QLineEdit *m_keyword;
    QPushButton *m_search;
    QPushButton *m_addFace;
    QPushButton *m_deleteFace;
    QStackedWidget *m_pages;
    FaceListWgt *m_cards;
    QLabel *m_emptyTip;
    JxPageNavigator *m_navigator;

    // Created on first use, as children of the page.
    WgtModalBase<WgtAddAbnormalFace> *m_pAddFaceDlg = nullptr;
    WgtModalBase<FaceDlgQRCode> *m_pQRCodeDlg = nullptr;
    ModifyPersonInfoWgt *m_pPersonEditor = nullptr;

    QVector<JxSuspectType *> m_types; // owned
    JxSuspectType *m_pCurrentType = nullptr;
    QString m_library; // of m_types and the cards
    RequestSeries m_typeRequests;
    RequestSeries m_personRequests;
    RequestSeries m_uploadForms; // each opening of the upload dialog
};
