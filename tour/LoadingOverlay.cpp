/*
 * Opens a loading overlay over a page, changes its text while it is shown and closes it from
 * outside. The overlay lives inside the click handler of the search button, so the script must
 * close it before the page can be used again.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <Fennick/WgtLoading.h>

#include <QPushButton>

using Fennick::WgtLoading;

namespace {

// A page of the client's: while it searches, the overlay lies over it.
QWidget *openPage()
{
    auto *page = new QWidget;
    page->setObjectName("page");
    page->setWindowTitle(tour::say("Recordings", "录像"));
    page->setStyleSheet("#page { background: white; }");
    page->resize(600, 300);
    auto *search = new QPushButton(tour::say("Search the recordings", "搜索录像"), page);
    search->setObjectName("search");
    search->setGeometry(30, 30, 200, 32);
    QObject::connect(search, &QPushButton::clicked, page, [page] {
        WgtLoading overlay(page);
        overlay.setFixedSize(350, 100);
        // Puts centre on centre: for a page of 600x300 and an overlay of 350x100 that is (299,
        // 149) - (174, 49), or (125, 100) from the page's corner.
        overlay.move(page->mapToGlobal(page->rect().center()) - overlay.rect().center());
        // Blocks in an event loop of its own until accept() is called, then the overlay is
        // destroyed.
        overlay.exec();
    });
    return page;
}

void search(tour::User &user)
{
    user.step("it covers the page");
    user.click("search");
    user.waitFor("lab_PleaseWait");

    user.step("its text changes");
    user.withWidget<WgtLoading>("WgtLoading", [](WgtLoading &overlay) {
        overlay.SetTextInfo(tour::say("Searching 12 cameras...", "正在搜索 12 台摄像机…"));
    });

    user.step("the page is free again");
    user.withWidget<WgtLoading>("WgtLoading", [](WgtLoading &overlay) { overlay.accept(); });
    user.moveTo("search");
}

} // namespace

static const tour::TestCase loadingOverlay("LoadingOverlay", openPage, search);
