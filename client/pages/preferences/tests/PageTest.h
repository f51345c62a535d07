/*
 * Gives the page tests lookups by object name, clicks and text reads, and collects the message
 * boxes and toasts that a page shows.
 */
#pragma once

#include "core/tests/SessionTest.h"
#include "widgets/tests/MessageBoxes.h"
#include "widgets/tests/Toasts.h"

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

    // Waits for a toast.
    QString takeToast()
    {
        QStringList texts;
        // The condition stores what it took, so the batch that ends the wait is the one returned;
        // without a toast the result is empty.
        waitFor([&] { return !(texts = toasts.take()).isEmpty(); });
        return texts.join('|');
    }

    MessageBoxes boxes;
    Toasts toasts;
};
