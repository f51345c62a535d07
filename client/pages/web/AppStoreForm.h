#pragma once

#include <array>

class QLabel;
class QPushButton;
class QStackedWidget;
class QWidget;
class WebViweContainer;
class WgtFullScreenHelper;

// The widgets of the application centre.
struct AppStoreForm
{
    enum Page { CataloguePage, EmptyPage, ItemPage };
    enum Host { MessageHost, BridgeHost };

    struct Tile
    {
        QLabel *label;
        QPushButton *button;
        QWidget *container;
    };
    struct Category
    {
        QLabel *title;
        std::array<Tile, 4> tiles;
    };

    explicit AppStoreForm(QWidget *owner);

    WgtFullScreenHelper *m_wgtFullScreen;
    QStackedWidget *m_pStackWgt;
    QLabel *m_wgtBlank;
    std::array<Category, 3> categories;

    QWidget *bar;
    QPushButton *m_btnGoBack;
    QLabel *m_labelCurrentWeb;
    QPushButton *m_btnFullScreen;
    QPushButton *m_pBtnExitFullScreen;
    QStackedWidget *m_stackWebSelector;
    WebViweContainer *m_webContainer;
    QWidget *m_miniblink;

private:
    QWidget *createCatalogue();
    QWidget *createCategory(int row);
    QWidget *createItemPage();
};
