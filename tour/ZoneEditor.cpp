#include "guide/Stop.h"

#include <Fennick/DrawView.h>
#include <Fennick/WgtCustomDraw.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

using namespace Fennick;

namespace {

// A page of a camera's settings, as far as its zones go: buttons choose what to draw, and the zones are kept in the
// camera's own coordinates.
class ZonePage : public QWidget
{
public:
    ZonePage()
    {
        setWindowTitle("Kestrel Yard, camera 3: detection zones");
        auto *layout = new QVBoxLayout(this);
        layout->addLayout(m_buttons);
        layout->addWidget(m_editor);
        m_editor->updatePixmap(QPixmap(SCENERY "/yard.svg"));
        m_editor->setMinimumSize(1140, 650);
        m_editor->getView()->viewport()->setObjectName("canvas");

        DrawScene *scene = m_editor->getScene();
        addButton("Zone", [this] { draw(ShapePolygon, 0); });
        addButton("Shield zone", [this] { draw(ShapePolygon, 1); });
        addButton("Line", [this] { draw(ShapeLine, 0); });
        addButton("Label", [this] { draw(ShapeText, 0); });
        m_buttons->addSpacing(24);
        addButton("Group", [=] { scene->createGroup(scene->selectedItems(), true)->setSelected(true); });
        addButton("Ungroup", [=] {
            for (QGraphicsItem *item : scene->selectedItems())
                scene->destroyGroup(qgraphicsitem_cast<QGraphicsItemGroup *>(item));
        });
        addButton("Delete", [this] { m_editor->deleteItem(); });
        m_buttons->addStretch();
        addButton("Save", [this] { m_stored = zones(); });
        addButton("Load", [this] { m_editor->updateDetectInfo(m_stored); });
        m_editor->updateDetectInfo(m_stored);
    }

    QString zones() const
    {
        const DrawScene *scene = m_editor->getScene();
        QList<GraphicsPolygonItem *> shapes = scene->getAllDetectItems(-1);
        std::reverse(shapes.begin(), shapes.end());
        QJsonArray stored;
        for (const GraphicsPolygonItem *shape : qAsConst(shapes)) {
            QPolygonF corners;
            for (const QPointF &corner : shape->getPolygonPoint())
                corners << QPoint(qRound(corner.x() * 10000 / scene->width()),
                                  qRound(corner.y() * 10000 / scene->height()));
            stored.append(m_editor->getPolygonJsonObject(corners, shape->getOperationItemType()));
        }
        QJsonObject document = m_editor->getBaseJsonObject(0, 0, 10000, 10000);
        document["value"] = stored;
        return QString::fromUtf8(QJsonDocument(document).toJson(QJsonDocument::Compact));
    }

    QPoint onCanvas(const QPoint &place) const { return m_editor->getView()->mapFromScene(place); }

private:
    template <class Action>
    void addButton(const QString &name, Action action)
    {
        auto *button = new QPushButton(name);
        button->setObjectName(name);
        button->setFocusPolicy(Qt::NoFocus);
        m_buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, action);
    }

    void draw(DrawShape shape, int type)
    {
        m_editor->getScene()->setSelected(false);
        m_editor->setDrawShape(shape);
        DrawTool::c_DrawValue = unsigned(type);
    }

    QHBoxLayout *m_buttons = new QHBoxLayout;
    WgtCustomDraw *m_editor = new WgtCustomDraw;
    QString m_stored = R"({"key":"detectMap","minCoorX":0,"minCoorY":0,"maxCoorX":10000,"maxCoorY":10000,"value":[
        {"key":"polygon","value":0,"items":[{"xpos":3330,"ypos":1950},{"xpos":4500,"ypos":1980},{"xpos":4640,"ypos":4500},{"xpos":3390,"ypos":4730}]},
        {"key":"polygon","value":1,"items":[{"xpos":7500,"ypos":500},{"xpos":9980,"ypos":500},{"xpos":9980,"ypos":2900},{"xpos":7500,"ypos":2500}]}]})";
};

template <class Question>
auto askPage(tour::Person &person, Question question)
{
    return person.ask<QWidget>(
        "canvas", [&](QWidget &canvas) { return question(*static_cast<const ZonePage *>(canvas.window())); });
}

// Somebody at the page, who thinks in places of the picture.
class Drawer
{
public:
    explicit Drawer(tour::Person &person) : m_person(person) {}

    void click(const QPoint &place, Qt::MouseButton button = Qt::LeftButton)
    {
        m_person.click({"canvas", onCanvas(place)}, button);
    }

    void drag(const QPoint &from, const QPoint &to) { m_person.drag("canvas", {onCanvas(from), onCanvas(to)}); }

    void press(const char *button) { m_person.click(button); }

    QString zones()
    {
        return askPage(m_person, [](const ZonePage &page) { return page.zones(); });
    }

    int zoneCount() { return zones().count("polygon"); }

private:
    QPoint onCanvas(const QPoint &place)
    {
        return askPage(m_person, [&](const ZonePage &page) { return page.onCanvas(place); });
    }

    tour::Person &m_person;
};

void drawZones(tour::Person &person)
{
    Drawer drawer(person);
    person.step("stored zones lie over the picture");
    const QString stored = drawer.zones();
    EXPECT_EQ(drawer.zoneCount(), 2);

    person.step("a zone is being drawn with a click for each corner");
    drawer.press("Zone");
    for (const QPoint &corner : {QPoint(90, 545), QPoint(640, 395), QPoint(815, 345), QPoint(870, 375)})
        drawer.click(corner);
    person.moveTo({"canvas", QPoint(600, 500)});

    person.step("a right click closes it");
    drawer.click({180, 600}, Qt::RightButton);
    EXPECT_EQ(drawer.zoneCount(), 3);

    person.step("a corner is bent");
    drawer.drag({640, 395}, {600, 360});

    person.step("the zone is moved");
    drawer.drag({345, 453}, {365, 438});

    person.step("and stretched");
    drawer.drag({890, 458}, {960, 458});

    person.step("all of that is undone");
    const QString drawn = drawer.zones();
    for (int i = 0; i < 4; ++i)
        person.press(Qt::CTRL + Qt::Key_Z);
    EXPECT_EQ(drawer.zones(), stored);

    person.step("and done again");
    for (int i = 0; i < 4; ++i)
        person.press(Qt::CTRL + Qt::Key_Y);
    EXPECT_EQ(drawer.zones(), drawn);

    person.step("two zones are grouped");
    drawer.drag({300, 120}, {700, 500});
    drawer.press("Group");
    EXPECT_EQ(drawer.zoneCount(), 1);

    person.step("they move together");
    drawer.drag({500, 300}, {540, 320});

    person.step("they are taken apart, saved and deleted");
    drawer.press("Ungroup");
    const QString saved = drawer.zones();
    EXPECT_NE(saved, drawn);
    drawer.press("Save");
    drawer.press("Delete");
    EXPECT_EQ(drawer.zoneCount(), 1);

    person.step("loading brings them back");
    drawer.press("Load");
    EXPECT_EQ(drawer.zones(), saved);
}

} // namespace

static const tour::Stop zoneEditor(
    "ZoneEditor", [] { return new ZonePage; }, drawZones);
