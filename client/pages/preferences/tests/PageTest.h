#pragma once

#include "core/tests/SessionTest.h"
#include "widgets/notices/JxToastDlg.h"
#include "widgets/tests/MessageBoxes.h"

#include <QLineEdit>

// A session, with helpers for driving a page by its object names.
class PageTest : public SessionTest
{
protected:
    static QAbstractButton *button(const QWidget &page, const char *name)
    {
        return page.findChild<QAbstractButton *>(name);
    }
    static void click(const QWidget &page, const char *name) { button(page, name)->click(); }
    static QLineEdit *field(const QWidget &page, const char *name) { return page.findChild<QLineEdit *>(name); }
    static QString text(const QWidget &page, const char *name) { return page.findChild<QLabel *>(name)->text(); }

    // Waits for a toast and removes it.
    static QString takeToast()
    {
        QString found;
        waitFor([&] {
            for (QWidget *window : QApplication::topLevelWidgets()) {
                if (auto *toast = qobject_cast<JxToastDlg *>(window); toast && toast->isVisible()) {
                    found = toast->text();
                    toast->close();
                }
            }
            return !found.isEmpty();
        });
        return found;
    }

    MessageBoxes boxes;
};
