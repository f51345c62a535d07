#pragma once

#include <QVariant>
#include <QWidget>

class JxSuspectAlertModel;
class QLabel;
class QStackedWidget;

// The details of one recognition record. It belongs to a WgtModalBase, but is a window of its own above that frame.
class FaceAlertDlg : public QWidget
{
    Q_OBJECT

public:
    explicit FaceAlertDlg(QWidget *parent = nullptr);

    // Copies what it shows of the record, and opens in the middle of its frame.
    void showAlarmInfo(const JxSuspectAlertModel *record);

    // Of the record whose details are open, once they have been loaded.
    void showPictures(const JxSuspectAlertModel &record);

    // `tag` names the place: "snap", "suspect" or "white_snap".
    void setPicture(QPixmap picture, QVariant tag);

public slots:
    void slotClose();

signals:
    void signalClose();

protected:
    void closeEvent(QCloseEvent *event) override;

private slots:
    void on_pBtn_close_clicked() { slotClose(); }

private:
    QWidget *createComparisonPage();
    void showStranger();
    void showComparison(const JxSuspectAlertModel &record);

    QLabel *const m_title;
    QStackedWidget *const m_pages;
    QLabel *const m_snapshot;
    QLabel *const m_snapshotInfo;
    QLabel *const m_attention;
    QLabel *const m_typeName;
    QLabel *const m_similarity;
    QLabel *const m_libraryPhoto;
    QLabel *const m_libraryName;
    QLabel *const m_stranger;
    QLabel *const m_time;
    QLabel *const m_device;
};
