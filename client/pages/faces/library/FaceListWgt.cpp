#include "pages/faces/library/FaceListWgt.h"

#include "pages/faces/FaceManagerCenter.h"
#include "pages/faces/library/FaceItem.h"
#include "widgets/FormParts.h"
#include "widgets/controls/NoFocusDelegate.h"

#include <QListWidget>

#include <utility>

namespace {

constexpr int loadInterval = 300; // milliseconds

} // namespace

FaceListWgt::FaceListWgt(QWidget *parent)
    : QWidget(parent), m_view(form::named<QListWidget>("listWidget")), m_photos(this, [](const QObject *card) {
        return !static_cast<const FaceItem *>(card)->visibleRegion().isEmpty();
    })
{
    setStyleSheet("#listWidget { border: none; padding: 0px; background-color: white; }");
    m_view->setViewMode(QListView::IconMode);
    m_view->setMovement(QListView::Static);
    m_view->setResizeMode(QListView::Adjust);
    m_view->setSpacing(0);
    m_view->setWordWrap(true);
    m_view->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    m_view->setHorizontalScrollMode(QAbstractItemView::ScrollPerPixel);
    m_view->setVerticalScrollMode(QAbstractItemView::ScrollPerPixel);
    m_view->viewport()->setMouseTracking(true);
    m_view->setItemDelegate(new NoFocusDelegate(this));
    form::row(this)->addWidget(m_view);

    m_sinceLastLoad.start();
    m_loadTimer.setSingleShot(true);
    m_loadTimer.setTimerType(Qt::PreciseTimer);
    connect(&m_loadTimer, &QTimer::timeout, this, &FaceListWgt::loadWaitingModels);
    connect(FaceManagerCenter::Instance(), &FaceManagerCenter::signalwillEditPersonName, this,
            &FaceListWgt::selectPerson);
}

FaceListWgt::~FaceListWgt()
{
    clear();
}

void FaceListWgt::setModels(QVector<JxSuspectModel *> models)
{
    qDeleteAll(std::exchange(m_waitingModels, models));
    const qint64 remaining = loadInterval - m_sinceLastLoad.elapsed();
    if (remaining > 0)
        m_loadTimer.start(int(remaining));
    else
        loadWaitingModels();
}

void FaceListWgt::clear()
{
    m_loadTimer.stop();
    qDeleteAll(std::exchange(m_waitingModels, {}));
    removeCards();
}

void FaceListWgt::loadWaitingModels()
{
    m_loadTimer.stop();
    m_sinceLastLoad.restart();
    QStringList checkedIds;
    for (const JxSuspectModel *person : selectedModels())
        checkedIds << person->personId;
    removeCards();
    m_models = std::exchange(m_waitingModels, {});
    std::vector<ListPictures::Picture> photos;
    for (JxSuspectModel *person : qAsConst(m_models)) {
        auto *card = new FaceItem(m_view);
        m_cards.append(card);
        auto *item = new QListWidgetItem(m_view);
        item->setSizeHint(FaceItem::cardSize);
        m_view->setItemWidget(item, card);
        card->setModel(person);
        card->setChecked(checkedIds.contains(person->personId));
        photos.push_back({person->picUrl, card, [=](const QPixmap &photo, qint64 fileSize) {
                              person->picture = photo;
                              person->pictureSize = fileSize;
                              card->showPhoto();
                          }});
    }
    m_photos.load(photos);
}

void FaceListWgt::removeCards()
{
    m_photos.stop();
    m_view->clear();
    qDeleteAll(std::exchange(m_cards, {})); // the view would delete them later, after their records
    qDeleteAll(std::exchange(m_models, {}));
}

QVector<JxSuspectModel *> FaceListWgt::selectedModels() const
{
    QVector<JxSuspectModel *> selected;
    for (int row = 0; row < m_cards.size(); ++row) {
        if (m_cards[row]->isChecked())
            selected.append(m_models[row]);
    }
    return selected;
}

void FaceListWgt::updateModel(JxSuspectModel *edited)
{
    for (int row = 0; edited && row < m_models.size(); ++row) {
        JxSuspectModel *const person = m_models[row];
        if (person->personId == edited->personId) {
            person->phone = edited->phone;
            person->idNumber = edited->idNumber;
            person->name = edited->name;
            return m_cards[row]->setModel(person);
        }
    }
}

void FaceListWgt::relayout()
{
    m_view->doItemsLayout();
    update();
}

void FaceListWgt::selectPerson(QString personId)
{
    for (int row = 0; row < m_models.size(); ++row) {
        if (m_models[row]->personId == personId)
            m_view->setCurrentRow(row);
    }
}

void FaceListWgt::resizeEvent(QResizeEvent *event)
{
    update();
    QWidget::resizeEvent(event);
}
