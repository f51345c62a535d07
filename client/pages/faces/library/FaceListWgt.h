#pragma once

#include "pages/faces/ListPictures.h"

#include <QElapsedTimer>
#include <QTimer>
#include <QVector>
#include <QWidget>

class FaceItem;
class JxSuspectModel;
class QListWidget;

// A grid with one card for each person of a page. It owns the records that it is given, and loads their photos.
class FaceListWgt : public QWidget
{
    Q_OBJECT

public:
    explicit FaceListWgt(QWidget *parent = nullptr);
    ~FaceListWgt() override;

    // The grid is rebuilt at most every 300 ms. Of the pages that arrive sooner, the last is shown afterwards. A person
    // who was there and is checked stays checked: an upload or a deletion may end at any time.
    void setModels(QVector<JxSuspectModel *> models);

    // Removes the cards at once, and drops a page that waits.
    void clear();

    // For the time until the next page has arrived.
    void stopLoadingPhotos() { m_photos.stop(); }

    QVector<JxSuspectModel *> selectedModels() const;

    // Copies name, phone and identity number to the person with the same id.
    void updateModel(JxSuspectModel *edited);
    void relayout();

public slots:
    void selectPerson(QString personId);

protected:
    void resizeEvent(QResizeEvent *event) override;

private:
    void loadWaitingModels();
    void removeCards();

    QListWidget *const m_view;
    QVector<JxSuspectModel *> m_models;
    QVector<FaceItem *> m_cards; // in the order of m_models
    QVector<JxSuspectModel *> m_waitingModels;
    ListPictures m_photos;
    QElapsedTimer m_sinceLastLoad;
    QTimer m_loadTimer;
};
