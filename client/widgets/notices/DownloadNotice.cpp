/*
 * Tells the operator about a running download without blocking the page. The constructor builds
 * the notice hidden and starts a timer, so a download that finishes sooner shows nothing. Showing,
 * finishing and resizing the page all lead to arrangeNotices(), which places the page's visible
 * notices afresh.
 */
#include "widgets/notices/DownloadNotice.h"

#include "core/QvCore.h"
#include "widgets/FormParts.h"

#include <QEvent>
#include <QLabel>
#include <QPushButton>

#include <chrono>

namespace {

constexpr std::chrono::milliseconds patience(300);
constexpr int longestName = 320; // pixels
constexpr int distance = 12;     // from the page's edge and from each other

// Stacks upwards in the order of the page's children. On a page 600 pixels high, the first 40
// pixel notice gets top 600 - 52 = 548 and the second 496. Hidden ones take no room.
void arrangeNotices(const QWidget &page)
{
    int top = page.height();
    for (auto *notice : page.findChildren<DownloadNotice *>(QString(), Qt::FindDirectChildrenOnly)) {
        if (notice->isHidden())
            continue;
        notice->adjustSize();
        top -= notice->height() + distance;
        notice->move((page.width() - notice->width()) / 2, top);
        notice->raise();
    }
}

} // namespace

DownloadNotice::DownloadNotice(const QString &fileName, QWidget *page) : QFrame(page)
{
    setObjectName("downloadNotice");
    setStyleSheet("#downloadNotice { background: #2B3644; border-radius: 4px; }"
                  "QLabel, QPushButton { background: transparent; border: none; padding: 0; font-size: 13px; }"
                  "QLabel { color: white; } QPushButton { color: #26A5FF; } QPushButton:hover { color: #7CC8FF; }");
    auto *text = form::named<QLabel>("lab_File", this);
    text->setTextFormat(Qt::PlainText);
    text->ensurePolished();
    // Elided in the middle, so that both the start of the name and its extension stay readable.
    text->setText(tr("Saving %1…").arg(text->fontMetrics().elidedText(fileName, Qt::ElideMiddle, longestName)));
    auto *cancel = form::named<QPushButton>("pBtn_CancelDownload", tr("Cancel"), this);
    cancel->setCursor(Qt::PointingHandCursor);
    cancel->setFocusPolicy(Qt::NoFocus);
    auto *row = form::row(this, 20, {16, 0, 16, 0});
    row->addWidget(text);
    row->addWidget(cancel);
    setFixedHeight(40);
    hide();

    connect(cancel, &QPushButton::clicked, this, [this] {
        emit signalCancelled();
        finish();
    });
    connect(QvCore::Instance(), &QvCore::signalLogout, this, &DownloadNotice::finish);
    page->installEventFilter(this);
    m_appearance.setSingleShot(true);
    m_appearance.callOnTimeout(this, [this] {
        show();
        arrangeNotices(*parentWidget());
    });
    m_appearance.start(patience);
}

void DownloadNotice::finish()
{
    // A notice that is still waiting must not appear after this.
    m_appearance.stop();
    hide();
    // Runs after hide(), so that the others close the gap.
    arrangeNotices(*parentWidget());
    // Deferred, because the Cancel button's own click handler calls this.
    deleteLater();
}

bool DownloadNotice::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Resize)
        arrangeNotices(*parentWidget());
    // The page must still handle the event itself.
    return false;
}
