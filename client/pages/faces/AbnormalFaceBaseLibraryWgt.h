#pragma once

#include "restmgr/RequestGuard.h"

#include <QWidget>

class FaceBaseLibraryWgt;
class FaceRecordWgt;
class QButtonGroup;
class QComboBox;
class QLabel;
class QStackedWidget;

// The face module: tabs for the two libraries and the recognition records, and the organisation's face settings.
class AbnormalFaceBaseLibraryWgt : public QWidget
{
    Q_OBJECT

public:
    explicit AbnormalFaceBaseLibraryWgt(QWidget *parent = nullptr);

    // Waits in a nested event loop until the current tab is loaded. The settings follow by themselves.
    void setOrganization(QString orgId, QString orgName);

protected:
    void paintEvent(QPaintEvent *event) override;

private slots:
    void slotCurrentIndexChanged(int index);
    void slotCurrentHealthChanged(int nIndex);
    void slotCurrentUpdateThreshold(int nIndex);

private:
    enum Tab { BlackListTab, RecordsTab, WhiteListTab };

    QWidget *createTabs();
    QWidget *createSettings();

    void showTab(int tab);
    void reloadCurrentPage();
    void clearOrganisation();

    void refreshSettings();
    void showEnabledLibrary(const QString &library);
    void showThreshold(int threshold);
    void remind(int messageType, const QString &text);

    QButtonGroup *const m_tabs;
    QLabel *const m_orgName;
    QComboBox *const m_enabledLibrary;
    QComboBox *const m_healthCode;
    QComboBox *const m_threshold;
    QStackedWidget *const m_pages;
    FaceBaseLibraryWgt *const m_libraryPage;
    FaceRecordWgt *const m_recordsPage;

    int m_confirmedLibraryIndex = -1; // the entry that the service reported last
    RequestSeries m_settingsReads;
};
