/*
 * Reads and operates the web pages inside the client by running scripts in its visible web views.
 * evaluate() wraps each script in a test for the page's name and readiness, so that only the right
 * view gives a valid value; that is how the view is found as well. The constructor waits until the
 * page is drawn, and click() turns an element's place into a mouse click.
 */
#include "support/WebPage.h"

#include <PlatformWebView/View.h>

#include <QApplication>
#include <QDeadlineTimer>
#include <QSet>

#include <thread>

namespace tour {

namespace {

// Backgrounds have a few colours; text has many.
bool showsText(QWidget *view)
{
    const QImage image = view->grab().toImage();
    QSet<QRgb> colours;
    for (int y = 0; y < std::min(image.height(), 200); ++y) {
        for (int x = 0; x < image.width(); ++x)
            colours << image.pixel(x, y);
    }
    return colours.size() > 30;
}

} // namespace

WebPage::WebPage(User &user, const QString &name) : m_user(user), m_name(name)
{
    // The first page has to start the browser engine. A page is drawn some time after its scripts have run.
    const QDeadlineTimer deadline(4 * timeout);
    QWidget *view = nullptr;
    // The order matters: evaluate() sets the view, and only when it has succeeded may showsText()
    // use it.
    while (!evaluate("[...document.images].every(image => image.complete)", &view).toBool() ||
           !inGui([&] { return showsText(view); })) {
        if (deadline.hasExpired())
            throw TestError(qPrintable("The web page \"" + name + "\" is not shown."));
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    user.settle();
}

QVariant WebPage::evaluate(const QString &expression, QWidget **view) const
{
    const QString script =
        QString("document.body?.dataset.page === '%1' && document.body.dataset.state === 'ready' ? (%2) : undefined")
            .arg(m_name, expression);
    std::vector<std::pair<QWidget *, std::future<QVariant>>> results;
    inGui([&] {
        for (QWidget *widget : QApplication::allWidgets()) {
            auto *candidate = qobject_cast<webview::View *>(widget);
            if (!candidate || !candidate->isVisible())
                continue;
            // Shared with the callback, which may still come after the wait below has been given
            // up.
            const auto result = std::make_shared<std::promise<QVariant>>();
            results.emplace_back(candidate, result->get_future());
            candidate->runScript(script, [result](const QVariant &value) { result->set_value(value); });
        }
    });
    // Waits outside inGui(), so that the GUI thread is free while the scripts run. Each view has a
    // time-out of its own.
    for (auto &[candidate, result] : results) {
        const QVariant value = result.wait_for(timeout) == std::future_status::ready ? result.get() : QVariant();
        if (value.isValid()) {
            if (view)
                *view = candidate;
            return value;
        }
    }
    return {};
}

void WebPage::click(const QString &id)
{
    QWidget *view = nullptr;
    // A box of 50x20 at (100, 40) gives [125, 50]. An unknown id makes the script fail, so the
    // list stays empty.
    const QString middle = "(box => [box.x + box.width / 2, box.y + box.height / "
                           "2])(document.getElementById('%1').getBoundingClientRect())";
    const QVariantList place = evaluate(middle.arg(id), &view).toList();
    if (place.isEmpty())
        throw TestError(qPrintable("The web page \"" + m_name + "\" has no \"" + id + "\"."));
    m_user.click(inGui([&] {
        return Spot(view->window()->objectName(), view->mapTo(view->window(), {place[0].toInt(), place[1].toInt()}));
    }));
}

QString WebPage::text() const
{
    return evaluate("document.body.innerText").toString();
}

} // namespace tour
