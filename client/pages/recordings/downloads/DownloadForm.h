#pragma once

class QLineEdit;
class QPushButton;
class QStackedWidget;
class QTableView;
class QWidget;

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
    QTableView *tableView;
};
