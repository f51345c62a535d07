#pragma once

#include <QWidget>

#include <functional>
#include <map>

class HomeTabWidget;
class QStackedWidget;
class WgtVideoArea;
class WgtVideoControl;

// The video page: the device panel on the left, and the wall with its toolbar on the right.
class WgtVideoMain : public QWidget
{
    Q_OBJECT

public:
    enum Page { VideoPage = 0, AuthorityPage = 1, WebPage = 2 };

    // The permission page and the web page belong to higher layers, so the application says how to make them. It does
    // so before the first WgtVideoMain is created.
    using PageFactory = std::function<QWidget *(Page page, QWidget *parent)>;
    static void setPageFactory(PageFactory factory);

    explicit WgtVideoMain(QWidget *parent = nullptr);

    void SwitchPage(int page);

    // The web page is made on first use. Null for a page that the factory does not make.
    QWidget *page(Page page);
    WgtVideoArea *videoArea() const { return m_videoArea; }

    HomeTabWidget *m_pHomeMenuWidget;
    WgtVideoControl *wgt_VideoFunction;

private:
    QStackedWidget *m_stack;
    WgtVideoArea *m_videoArea;
    std::map<Page, QWidget *> m_pages;
};
