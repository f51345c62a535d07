#include "pages/web/AppStoreForm.h"

#include "pages/web/WebViweContainer.h"
#include "pages/web/WgtAppStore.h"
#include "widgets/FormParts.h"
#include "widgets/video/WgtFullScreenHelper.h"

#include <QLabel>
#include <QPushButton>
#include <QScrollArea>
#include <QScrollBar>
#include <QStackedWidget>

namespace {

constexpr auto styles = R"(
QStackedWidget#m_pStackWgt, QWidget#m_pWgtContent { background: white; border-radius: 10px; }
QScrollArea#scrollArea, QWidget#qt_scrollarea_viewport { background: transparent; border: none; }
QLabel[category="true"], QLabel#m_labelCurrentWeb { font-size: 16px; font-weight: bold; }
QLabel#m_wgtBlank { color: #7A8A99; font-size: 14px; }
QFrame[tile="true"] { background: #F5F8FA; border-radius: 10px; }
QFrame[tile="true"]:hover { background: #EBF5FF; }
QFrame[tile="true"] QPushButton { background: transparent; border: none; padding: 0; }
QPushButton#m_btnGoBack, QPushButton#m_btnFullScreen, QPushButton#m_pBtnExitFullScreen {
    background: white; border: none; border-radius: 4px; min-width: 0; padding: 4px 2px; }
QPushButton#m_btnGoBack:hover, QPushButton#m_btnFullScreen:hover { background: #EBF5FF; })";

QLabel *plainLabel(const QString &name, QWidget *parent)
{
    auto *label = form::named<QLabel>(qPrintable(name), parent);
    label->setTextFormat(Qt::PlainText);
    return label;
}

AppStoreForm::Tile createTile(const QString &place, QWidget *parent)
{
    auto *container = form::named<QFrame>(qPrintable("widget" + place), parent);
    container->setProperty("tile", true);
    container->setFixedSize(180, 180);
    auto *button = form::named<QPushButton>(qPrintable("m_Item" + place), container);
    button->setFlat(true);
    button->setCursor(Qt::PointingHandCursor);
    button->setFixedSize(180, 144);
    button->setIconSize({112, 96});
    QLabel *label = plainLabel("m_ItemLabel" + place, container);
    label->setAlignment(Qt::AlignHCenter | Qt::AlignTop);

    QVBoxLayout *column = form::column(container);
    column->addWidget(button);
    column->addWidget(label, 1);
    return {label, button, container};
}

} // namespace

AppStoreForm::AppStoreForm(QWidget *owner)
{
    m_wgtFullScreen = form::named<WgtFullScreenHelper>("m_wgtFullScreen", owner);
    m_wgtFullScreen->setStyleSheet(styles); // it leaves its owner in full screen
    form::column(owner)->addWidget(m_wgtFullScreen);
    m_pStackWgt = form::named<QStackedWidget>("m_pStackWgt", m_wgtFullScreen);
    form::column(m_wgtFullScreen)->addWidget(m_pStackWgt);

    m_wgtBlank = form::named<QLabel>("m_wgtBlank");
    m_wgtBlank->setAlignment(Qt::AlignCenter);
    m_pStackWgt->addWidget(createCatalogue());
    m_pStackWgt->addWidget(m_wgtBlank);
    m_pStackWgt->addWidget(createItemPage());

    m_pBtnExitFullScreen = form::named<QPushButton>("m_pBtnExitFullScreen", m_wgtFullScreen);
    m_pBtnExitFullScreen->setIcon(QIcon(":/UICommon/Assert/Image/icon_exit_fullscreen.png"));
    m_pBtnExitFullScreen->setIconSize({26, 24});
    m_pBtnExitFullScreen->setFixedSize(32, 32);
    m_pBtnExitFullScreen->setToolTip(WgtAppStore::tr("Normal"));
    m_pBtnExitFullScreen->hide();
}

QWidget *AppStoreForm::createCatalogue()
{
    auto *content = form::named<QWidget>("m_pWgtContent");
    QVBoxLayout *column = form::column(content, 12, {0, 20, 0, 20});
    for (int row = 0; row < int(categories.size()); ++row)
        column->addWidget(createCategory(row));
    column->addStretch();

    auto *area = form::named<QScrollArea>("scrollArea");
    area->setWidgetResizable(true);
    area->setWidget(content);
    area->verticalScrollBar()->setContextMenuPolicy(Qt::NoContextMenu);
    area->horizontalScrollBar()->setContextMenuPolicy(Qt::NoContextMenu);
    return area;
}

QWidget *AppStoreForm::createCategory(int row)
{
    auto *panel = form::named<QFrame>(row == 0 ? "frame" : qPrintable(QString("frame_%1").arg(row + 1)));
    panel->setMaximumHeight(row == 0 ? 225 : 220);
    Category &category = categories[row];
    category.title = plainLabel(QString("m_pCategoryLabel%1").arg(row + 1), panel);
    category.title->setProperty("category", true);
    category.title->setFixedHeight(30);
    category.title->setMaximumWidth(300);

    QHBoxLayout *tiles = form::row(nullptr, 24);
    for (int place = 0; place < int(category.tiles.size()); ++place) {
        category.tiles[place] = createTile(QString("%1_%2").arg(row + 1).arg(place + 1), panel);
        tiles->addWidget(category.tiles[place].container);
    }
    tiles->addStretch();
    QVBoxLayout *column = form::column(panel, 8, {40, 0, 40, 0});
    column->addWidget(category.title);
    column->addLayout(tiles);
    return panel;
}

QWidget *AppStoreForm::createItemPage()
{
    auto *page = form::named<QWidget>("page_3");
    bar = form::named<QWidget>("bar", page);
    bar->setFixedHeight(50);
    m_btnGoBack = form::named<QPushButton>("m_btnGoBack", QIcon(":/UICommon/Assert/Image/ico_back.png"),
                                           WgtAppStore::tr("back"), bar);
    m_btnGoBack->setMaximumWidth(80);
    m_labelCurrentWeb = plainLabel("m_labelCurrentWeb", bar);
    m_btnFullScreen = form::named<QPushButton>("m_btnFullScreen", bar);
    m_btnFullScreen->setIconSize({26, 24});
    QHBoxLayout *row = form::row(bar, 16, {16, 0, 16, 0});
    row->addWidget(m_btnGoBack);
    row->addWidget(m_labelCurrentWeb, 1);
    row->addWidget(m_btnFullScreen);

    m_stackWebSelector = form::named<QStackedWidget>("m_stackWebSelector", page);
    m_webContainer = form::named<WebViweContainer>("m_webContainer");
    m_miniblink = form::named<QWidget>("m_miniblink");
    m_stackWebSelector->addWidget(m_webContainer);
    m_stackWebSelector->addWidget(m_miniblink);

    QVBoxLayout *column = form::column(page);
    column->addWidget(bar);
    column->addWidget(m_stackWebSelector, 1);
    return page;
}
