/*
 * Checks that toasts and questions without a parent appear in front of whatever window is open, be
 * it a dialog or a frame over the page. The same editor is shown in both surroundings and raises
 * the notices from its buttons. The script then looks at which window really lies at the toast's
 * centre.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <widgets/FormParts.h>
#include <widgets/frames/QvFramelessDialog.h>
#include <widgets/frames/WgtModalBase.h>
#include <widgets/notices/CommonUi.h>
#include <widgets/notices/JxToastDlg.h>

#include <QApplication>
#include <QLineEdit>
#include <QPushButton>

using tour::say;

namespace {

// Refuses whatever is entered, with notices that name no parent.
class Editor : public QWidget
{
    Q_OBJECT

public:
    explicit Editor(QWidget *parent) : QWidget(parent)
    {
        setFixedSize(420, 300);
        setStyleSheet("Editor { background: white; }");
        setAttribute(Qt::WA_StyledBackground);
        auto *column = form::column(this, 12, {20, 20, 20, 20});
        column->addWidget(form::named<QLineEdit>("name"));
        // The row already exists here, because member initialisers run before the constructor's
        // body. The column takes it over.
        column->addLayout(m_buttons);
        column->addStretch();
        addButton("save", say("Save", "保存"),
                  [] { ShowToast(ToastWarning, say("This name is taken already", "该名称已被使用"), nullptr, 60); });
        addButton("remove", say("Remove", "删除"), [] {
            ShowMessageBox(MessageWarning, say("Remove", "删除"), say("Remove it?", "确定删除？"), nullptr);
        });
        addButton("done", say("Done", "完成"), [this] { emit signalClose(); });
    }

    // The editor has no title bar, so it hands out itself.
    QWidget *titleWidget() { return this; }

signals:
    void signalClose();

private:
    void addButton(const char *name, const QString &text, std::function<void()> action)
    {
        auto *button = form::named<QPushButton>(name, text);
        // With the editor as context, the connection ends when the editor is destroyed.
        connect(button, &QPushButton::clicked, this, std::move(action));
        m_buttons->addWidget(button);
    }

    QBoxLayout *const m_buttons = form::row(nullptr, 12);
};

QWidget *openPage()
{
    auto *page = form::named<QWidget>("page");
    page->resize(760, 480);
    auto *row = form::row(page, 8, {20, 20, 20, 20});
    auto *dialog = form::named<QPushButton>("openDialog", say("In a dialog", "对话框"));
    // The dialog is a temporary: exec() blocks until it is closed, and the next click builds a new
    // one with a new editor.
    QObject::connect(dialog, &QPushButton::clicked, page, [page] { QvFramelessDialog<Editor>(page).exec(); });
    auto *frame = form::named<QPushButton>("openFrame", say("Over the page", "覆盖页面"));
    // The frame is created once, together with the page, and the same one is shown at each click.
    QObject::connect(frame, &QPushButton::clicked, page,
                     [page, editor = new WgtModalBase<Editor>(page)] { ShowOverlayOn(editor, page); });
    for (QPushButton *button : {dialog, frame})
        row->addWidget(button, 0, Qt::AlignTop);
    row->addStretch();
    return page;
}

// Being visible is not enough, as a covered window is visible too. The first visible toast
// decides: the topmost window at its centre must be the toast itself. Without a toast the wait
// goes on.
void expectInFront(tour::User &user)
{
    user.waitUntil("the toast can be seen", [] {
        for (QWidget *window : QApplication::topLevelWidgets()) {
            if (qobject_cast<JxToastDlg *>(window) && window->isVisible())
                return QApplication::topLevelAt(window->geometry().center()) == window;
        }
        return false;
    });
}

void getRefused(tour::User &user)
{
    user.step("by a dialog");
    user.click("openDialog");
    user.click("save");
    expectInFront(user);

    user.step("a question covers the dialog");
    user.click("remove");
    user.click("pBtn_Cancel");
    // Ends the dialog's exec(), so that the page takes clicks again.
    user.click("done");

    user.step("by a frame over the page");
    user.click("openFrame");
    user.click("save");
    expectInFront(user);

    user.step("the toast outlasts the frame");
    user.click("done");
    // The editor that raised the toast is closed by now, and the toast must neither vanish with it
    // nor fall behind the page.
    expectInFront(user);
}

} // namespace

static const tour::TestCase noticesInFront("NoticesInFront", openPage, getRefused);

#include "NoticesInFront.moc"
