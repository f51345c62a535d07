/*
 * Fixture for tests of the face pages: it shows the page with an organisation selected, and the
 * tests then drive it by object name. Clicks, typed text and text lookups go through shown(), so
 * naming a hidden widget throws instead of passing unnoticed. takeToast() and lastField() tell
 * what the user saw and what was sent to the service.
 */
#pragma once

#include "core/tests/SessionTest.h"
#include "core/tests/WhileWaiting.h"
#include "pages/faces/AbnormalFaceBaseLibraryWgt.h"
#include "pages/faces/FaceManagerCenter.h"
#include "widgets/tests/FileDialogs.h"
#include "widgets/tests/MessageBoxes.h"
#include "widgets/tests/Toasts.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QLabel>
#include <QLineEdit>
#include <QTemporaryDir>
#include <QUrlQuery>

#include <gmock/gmock.h>

// The widget of that name which would be visible with `root`.
template <class Widget = QWidget>
Widget *shown(const QWidget *root, const char *name)
{
    for (Widget *widget : root->findChildren<Widget *>(name)) {
        // Asks about visibility up to `root` only, so a hidden `root` does not matter. Several
        // widgets may share a name, and the first one showing wins.
        if (widget->isVisibleTo(root))
            return widget;
    }
    throw std::runtime_error(std::string(name) + " is not shown");
}

// The face module in a wide window, showing the black list of the user's own organisation.
class FacesTest : public SessionTest
{
protected:
    FacesTest()
    {
        page.resize(1500, 900);
        page.show();
        showOrganisation("100", "Willow");
    }

    // With its settings.
    void showOrganisation(const QString &id, const QString &name)
    {
        page.setOrganization(id, name);
        EXPECT_TRUE(waitFor([] { return QThreadPool::globalInstance()->activeThreadCount() == 0; }));
        // Runs what the finished tasks queued for this thread.
        QCoreApplication::processEvents();
    }

    void click(const char *name) { shown<QAbstractButton>(&page, name)->click(); }
    void enter(const char *name, const QString &text) { shown<QLineEdit>(&page, name)->setText(text); }
    QString textOf(const char *name) { return shown(&page, name)->property("text").toString(); }

    void choose(const char *name, int index)
    {
        auto *const box = page.findChild<QComboBox *>(name);
        box->setCurrentIndex(index);
        // setCurrentIndex() does not emit activated(), which Qt reserves for a user's choice.
        emit box->activated(index);
    }

    // The last since the previous call; empty when there was none.
    QString takeToast()
    {
        const QStringList texts = toasts.take();
        return texts.isEmpty() ? QString() : texts.last();
    }

    QString lastField(const std::string &path, const QString &name) const
    {
        const auto requests = service.requests(path);
        // Without a request the form is empty, and so is the result.
        const QString form = requests.empty() ? "" : requests.back().body.c_str();
        return QUrlQuery(form).queryItemValue(name, QUrl::FullyDecoded);
    }

    const QTemporaryDir folder;
    FileDialogs fileDialogs;
    MessageBoxes boxes;
    Toasts toasts;
    FaceManagerCenter *const hub = FaceManagerCenter::Instance();
    // Declared last, so that it is destroyed before the helpers above.
    AbnormalFaceBaseLibraryWgt page;
};
