#include "PictureTable.h"

#include <QDir>
#include <QPainter>

#include <gtest/gtest.h>

namespace {

constexpr int pageWidth = 1600;
constexpr int pageHeight = 1400;
constexpr int margin = 8;
constexpr int nameHeight = 16;
constexpr int headingHeight = 28;
constexpr int smallestCell = 150;
constexpr int largestPicture = 300;

const QColor light("#f2f4f7");
const QColor dark("#222222");

// Lays images out in rows with their names, on a light and on a dark background.
class ContactSheets
{
public:
    explicit ContactSheets(const QString &folder) : m_folder(folder) { begin(); }

    void addHeading(const QString &text)
    {
        endRow();
        if (m_top + headingHeight + largestPicture / 2 > pageHeight)
            turnPage();
        m_painter.fillRect(0, m_top, pageWidth, headingHeight - margin, "#d9e0eb");
        m_painter.drawText(QRect(margin, m_top, pageWidth, headingHeight - margin), Qt::AlignVCenter, text);
        m_top += headingHeight;
    }

    void add(const QImage &picture, const QString &name)
    {
        QSize size = picture.size();
        if (std::max(size.width(), size.height()) > largestPicture)
            size.scale(largestPicture, largestPicture, Qt::KeepAspectRatio);
        const int half = std::max(size.width() + 2 * margin, smallestCell / 2);
        const int height = std::max(size.height(), 24) + 2 * margin;
        if (m_left + 2 * half > pageWidth)
            endRow();
        if (m_top + height + nameHeight > pageHeight)
            turnPage();
        for (const bool isDark : {false, true}) {
            const QRect cell(m_left + isDark * half, m_top, half, height);
            m_painter.fillRect(cell, isDark ? dark : light);
            QRect place(QPoint(0, 0), size);
            place.moveCenter(cell.center());
            m_painter.drawImage(place, picture);
        }
        const QRect label(m_left, m_top + height, 2 * half, nameHeight);
        m_painter.drawText(label, Qt::AlignCenter,
                           m_painter.fontMetrics().elidedText(name, Qt::ElideMiddle, label.width()));
        m_left += 2 * half + margin;
        m_rowHeight = std::max(m_rowHeight, height + nameHeight);
    }

    bool savePage()
    {
        m_painter.end();
        const int bottom = std::min(m_top + m_rowHeight + margin, pageHeight);
        return m_page.copy(0, 0, pageWidth, bottom).save(QString("%1/pictures-%2.png").arg(m_folder).arg(++m_count));
    }

private:
    void begin()
    {
        m_page = QImage(pageWidth, pageHeight, QImage::Format_RGB32);
        m_page.fill(Qt::white);
        m_painter.begin(&m_page);
        m_painter.setRenderHint(QPainter::SmoothPixmapTransform);
        QFont font;
        font.setPixelSize(10);
        m_painter.setFont(font);
        m_left = m_top = margin;
        m_rowHeight = 0;
    }

    void turnPage()
    {
        EXPECT_TRUE(savePage());
        begin();
    }

    void endRow()
    {
        if (m_rowHeight)
            m_top += m_rowHeight + margin;
        m_left = margin;
        m_rowHeight = 0;
    }

    QString m_folder;
    QImage m_page;
    QPainter m_painter;
    int m_left = 0;
    int m_top = 0;
    int m_rowHeight = 0;
    int m_count = 0;
};

} // namespace

// Leaves the pages for people to look at.
TEST(ContactSheets, ShowEveryPicture)
{
    QDir().mkpath(TOUR_FOLDER);
    ContactSheets sheets(TOUR_FOLDER);
    QString folder;
    const PictureTable table(PICTURE_TABLE);
    for (const Picture &picture : table.pictures()) {
        const int slash = picture.path.lastIndexOf('/');
        if (folder != picture.path.left(slash)) {
            folder = picture.path.left(slash);
            sheets.addHeading(folder);
        }
        sheets.add(QImage(picture.path), picture.path.mid(slash + 1));
    }
    EXPECT_TRUE(sheets.savePage());
}
