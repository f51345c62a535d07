#include "pages/faces/ListPictures.h"

#include "globals/OutsideImage.h"
#include "restmgr/JxWebImageManager.h"

#include <Brannock/AbortableRequests.h>
#include <PlatformOs/Threads.h>

#include <QBuffer>
#include <QEvent>
#include <QWidget>

#include <algorithm>
#include <mutex>
#include <utility>

namespace {

constexpr int mostAtOnce = 6;
constexpr std::chrono::seconds longestDownload(30); // they share the line

QImage decode(QByteArray &file)
{
    static std::mutex oneAtATime; // since a picture may unpack to 200 MB
    const std::lock_guard lock(oneAtATime);
    QBuffer buffer(&file);
    return outsideImage::scaledForList(outsideImage::read(buffer));
}

} // namespace

ListPictures::ListPictures(QWidget *list, std::function<bool(const QObject *)> isInView)
    : QObject(list), m_list(list), m_isInView(std::move(isInView))
{
    m_pool.setMaxThreadCount(mostAtOnce);
    list->installEventFilter(this);
}

ListPictures::~ListPictures()
{
    m_lists.cancel();
    m_pool.waitForDone();
}

void ListPictures::load(const std::vector<Picture> &pictures)
{
    const bool isSameSession = m_guard && m_guard->isWanted();
    m_guard.emplace(this, m_lists); // ends what is left of the former list
    const auto former = std::exchange(m_loaded, {});
    m_waiting.clear();
    for (const Picture &picture : pictures) {
        const auto known = former.find(picture.url);
        if (!isSameSession || known == former.end()) {
            m_waiting.push_back(picture);
            continue;
        }
        m_loaded.insert(picture.url, *known);
        picture.show(known->picture, known->fileSize);
    }
    startNext();
}

void ListPictures::stop()
{
    m_waiting.clear();
}

bool ListPictures::eventFilter(QObject *, QEvent *event)
{
    if (event->type() == QEvent::Show)
        startNext();
    return false;
}

void ListPictures::startNext()
{
    while (m_running < mostAtOnce && m_list->isVisible()) {
        const std::vector<Picture> pictures = takeNext();
        if (pictures.empty())
            return;
        ++m_running;
        m_pool.start([this, pictures, url = pictures[0].url, guard = *m_guard] {
            os::prepareThread("pictures");
            const AbortableRequests requests([&] { return !guard.isWanted(); });
            QByteArray file;
            if (guard.isWanted())
                JxWebImageManager::downloadImage(url, &file, longestDownload);
            const QImage image = file.isEmpty() ? QImage() : decode(file);
            QMetaObject::invokeMethod(this, [this, pictures, guard, image, size = file.size()] {
                --m_running;
                if (!image.isNull() && guard.isWanted()) {
                    const Loaded &loaded = *m_loaded.insert(pictures[0].url, {QPixmap::fromImage(image), size});
                    for (const Picture &picture : pictures) {
                        if (picture.row)
                            picture.show(loaded.picture, loaded.fileSize);
                    }
                }
                startNext();
            });
        });
    }
}

// All rows with the next URL.
std::vector<ListPictures::Picture> ListPictures::takeNext()
{
    const auto isUnneeded = [](const Picture &picture) { return picture.url.isEmpty() || !picture.row; };
    m_waiting.erase(std::remove_if(m_waiting.begin(), m_waiting.end(), isUnneeded), m_waiting.end());
    if (m_waiting.empty())
        return {};
    auto next = std::find_if(m_waiting.begin(), m_waiting.end(),
                             [this](const Picture &picture) { return m_isInView(picture.row); });
    if (next == m_waiting.end())
        next = m_waiting.begin();
    const auto taken = std::stable_partition(m_waiting.begin(), m_waiting.end(),
                                             [url = next->url](const Picture &picture) { return picture.url != url; });
    std::vector<Picture> pictures(taken, m_waiting.end());
    m_waiting.erase(taken, m_waiting.end());
    return pictures;
}
