/*
 * Gives the alarm list's code direct access to its widgets, which the constructor creates and
 * places inside the given page.
 */
#pragma once

class DateTimeField;
class QComboBox;
class QLabel;
class QLineEdit;
class QListView;
class QPushButton;
class QStackedWidget;
class QWidget;

// The widgets of the alarm list.
struct AlarmListForm
{
    explicit AlarmListForm(QWidget *page);

    // Members are initialised in the order declared here, which the constructor's initializer list
    // follows.
    QLabel *labTitle;
    QPushButton *pBtnClose;

    QComboBox *comboBox;
    DateTimeField *wgtBeginDate, *wgtEndDate;
    QPushButton *search, *pBtnBatchDownload;

    QStackedWidget *stackedWidget;
    QListView *listView;
    QLabel *label; // shown instead of an empty list

    QWidget *pager;
    QPushButton *upPage, *nextPage;
    QLabel *pageNum;
    QLineEdit *inputPageNum;
    QPushButton *pBtn_goto, *pBtn_more, *pBtnCancel, *pBtnConfirm;
};
