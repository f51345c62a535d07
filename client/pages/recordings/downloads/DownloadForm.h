#pragma once

#include <QTableView>

class QLineEdit;
class QPushButton;
class QStackedWidget;

// Says so when there is nothing to list.
class DownloadTable : public QTableView
{
public:
    // Whether tasks are missing because they could not be restored.
    void setIncomplete(bool isIncomplete);
    QString emptyText() const;

protected:
    void paintEvent(QPaintEvent *event) override;

private:
    bool m_isIncomplete = false;
};

// The widgets of the download page.
struct DownloadForm
{
    explicit DownloadForm(QWidget *page);

    QStackedWidget *stackedWidget;
    QWidget *pagePrepare; // shown while the tasks are restored
    QWidget *pageCompeleted;
    QPushButton *pushButton_downing, *pushButton_complete;
    QPushButton *pushButton_pause, *pushButton_start, *pushButton_del;
    QLineEdit *lineEdit_search;
    QPushButton *pushButton_search;
    DownloadTable *tableView;
};
