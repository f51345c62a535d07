#pragma once

#include <QWidget>

class QButtonGroup;
class QLineEdit;

// The pager under a paged list: arrows, numbered buttons with ellipses, and a box to go to a page. Pages count from 1.
class JxPageNavigator : public QWidget
{
    Q_OBJECT

public:
    explicit JxPageNavigator(QWidget *parent = nullptr);

    int currentPage() const { return m_currentPage; }
    void setCurrentPage(int page, bool notify = false);

    // Shows a page that could not be loaded as the current one. It is announced again when the user chooses it again.
    void setFailedPage(int page);

    // Does not emit signalpageNavigatorChanged().
    void setMaxPage(int pageCount, int currentPage = 1);

signals:
    void signalpageNavigatorChanged(int pageNum);

private slots:
    void slot_didClickedBtn(int index);
    void on_pBtn_goto_clicked();
    void on_pBtn_right_clicked();
    void on_pBtn_left_clicked();

private:
    // The text of each page button; empty for a hidden one.
    QStringList buttonTexts() const;

    QButtonGroup *const m_buttons;
    QLineEdit *const m_pageEdit;
    int m_currentPage = -1;
    bool m_hasFailed = false; // the current page
    int m_pageCount = 1;
};
