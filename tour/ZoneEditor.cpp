/*
 * Shows a drawing editor for camera zones in a window of its own and operates it with mouse and
 * keyboard. The page turns button clicks into drawing modes of the editor and writes its shapes as
 * JSON, with coordinates from 0 to 10000 whatever the size of the scene. Saving keeps that text in
 * the page and loading feeds it back to the editor. The test reaches the page through the Drawer,
 * which converts places in the scene into places on the canvas, and judges every edit by comparing
 * or searching the JSON.
 */
#include "support/Language.h"
#include "support/TestCase.h"

#include <Fennick/CustomWindow.h>
#include <Fennick/DrawView.h>
#include <Fennick/WgtCustomDraw.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QVBoxLayout>

#include <algorithm>

using namespace Fennick;
using tour::say;

namespace {

// As the client's own pages look.
const char *const look = R"(
#zonePage {
    background: white;
}
QPushButton {
    border: 1px solid #2AB2FF;
    border-radius: 4px;
    padding: 6px 14px;
    color: #2AB2FF;
    font-size: 13px;
}
QPushButton:hover {
    background: #ECF4F8;
}
#Save, #Save:hover {
    border: 1px solid #19ABFF;
    background: qlineargradient(x1:0, y1:0, x2:1, y2:0, stop:0 #19ABFF, stop:1 #2EC3FE);
    color: white;
}
QLineEdit {
    border: 1px solid #D9E0EB;
    border-radius: 4px;
    padding: 6px;
    max-width: 90px;
    font-size: 13px;
}
#hint {
    color: #5C6166;
    font-size: 13px;
}
Fennick--DrawView {
    border: 1px solid #D9E0EB;
}
)";

// A page of a camera's settings, as far as its zones go: buttons choose what to draw, and the zones are kept in the
// camera's own coordinates.
class ZonePage : public QWidget
{
public:
    ZonePage()
    {
        setObjectName("zonePage");
        // A plain subclass of QWidget does not paint the background of its style sheet without
        // this attribute.
        setAttribute(Qt::WA_StyledBackground);
        setStyleSheet(look);
        auto *layout = new QVBoxLayout(this);
        layout->setContentsMargins(16, 8, 16, 12);
        layout->setSpacing(10);
        layout->addLayout(m_buttons);
        layout->addWidget(m_editor);
        layout->addWidget(m_hint);
        m_hint->setObjectName("hint");
        m_editor->updatePixmap(QPixmap(IMAGE_FOLDER "/yard.svg"));
        m_editor->setMinimumSize(1138, 648);
        // Mouse events of a graphics view arrive at its viewport, so that is the widget which the
        // test has to find by name.
        m_editor->getView()->viewport()->setObjectName("canvas");

        addButton("Zone", "检测区域", [this] { drawZone(0); });
        addButton("Shield zone", "屏蔽区域", [this] { drawZone(1); });
        addButton("Line", "检测线", [this] {
            draw(ShapeLine, say("Drag from one end of the line to the other.", "按住鼠标，从检测线的一端拖到另一端。"));
        });
        addButton("Label", "标签",
                  [this] { draw(ShapeText, say("Click where the label belongs.", "单击放置标签的位置。")); });
        m_name->setFocusPolicy(Qt::ClickFocus);
        m_buttons->addWidget(m_name);
        m_buttons->addSpacing(24);
        addButton("Group", "组合", [this] { group(); });
        addButton("Ungroup", "取消组合", [this] { ungroup(); });
        addButton("Delete", "删除", [this] { m_editor->deleteItem(); });
        m_buttons->addStretch();
        addButton("Load", "读取", [this] { m_editor->updateDetectInfo(m_stored); });
        // Load hands the editor exactly what Save has stored, so zones() must keep to the format
        // that updateDetectInfo reads.
        addButton("Save", "保存", [this] { m_stored = zones(); });
        connect(m_editor->getScene(), &DrawScene::itemAdded, this, &ZonePage::takeIn);
        m_editor->updateDetectInfo(m_stored);
        explainEditing();
    }

    // Lists polygons first, then lines, then labels, each kind from the bottom of the stack
    // upwards. Shapes inside a group do not show up here, so a group has to be taken apart before
    // its zones can be saved. The result is compared as text by the test, so equal drawings must
    // give equal strings; QJsonObject helps by keeping its keys sorted.
    QString zones() const
    {
        const DrawScene *scene = m_editor->getScene();
        QJsonArray stored;
        for (const auto *zone : fromBelow(scene->getAllDetectItems(-1)))
            stored.append(
                m_editor->getPolygonJsonObject(toCamera(zone->getPolygonPoint()), zone->getOperationItemType()));
        for (const auto *line : fromBelow(scene->getAllDetectedLineItems(-1)))
            stored.append(m_editor->getLineJsonObject(toCamera(line->getPolygonPoint()), line->getOperationItemType()));
        for (const auto *label : fromBelow(scene->getAllTexttems(-1)))
            stored.append(m_editor->getWordJsonObject(toCamera({{label->pos()}}).first(), label->geText(), 0, 20));
        QJsonObject document = m_editor->getBaseJsonObject(0, 0, 10000, 10000);
        document["value"] = stored;
        return QString::fromUtf8(QJsonDocument(document).toJson(QJsonDocument::Compact));
    }

    // Scene and viewport coordinates differ as soon as the view is scrolled or scaled, so the view
    // itself does the conversion.
    QPoint onCanvas(const QPoint &place) const { return m_editor->getView()->mapFromScene(place); }

private:
    template <class Action>
    void addButton(const char *english, const char *chinese, Action action)
    {
        auto *button = new QPushButton(say(english, chinese));
        // The English text is the object name in either language, so the style sheet's #Save and
        // the test's clicks work with both.
        button->setObjectName(english);
        // A click on a button leaves the keyboard focus where it was, so shortcuts such as Ctrl+Z
        // are not diverted to the button.
        button->setFocusPolicy(Qt::NoFocus);
        m_buttons->addWidget(button);
        connect(button, &QPushButton::clicked, this, action);
    }

    void drawZone(int type)
    {
        // The type is a static value of the drawing tool rather than an argument, so it must be
        // set before drawing starts. It matches the "value" of the stored polygons, 0 or 1.
        DrawTool::c_DrawValue = unsigned(type);
        draw(ShapePolygon,
             say("Click for each corner. A right click closes the zone.", "逐个单击区域的各个顶点，单击右键完成。"));
    }

    void draw(DrawShape shape, const QString &hint)
    {
        // A polygon takes several clicks, so one may be half drawn when another button is pressed.
        // It is dropped before the shape changes, and the old selection is cleared so that the
        // next clicks concern the new shape only.
        DrawTool::dropUnfinished();
        m_editor->getScene()->setSelected(false);
        m_editor->setDrawShape(shape);
        m_hint->setText(hint);
    }

    void explainEditing()
    {
        m_hint->setText(say("Drag a zone to move it, its corners to bend it, its frame to stretch it. Ctrl+Z undoes.",
                            "拖动区域可移动，拖动顶点可调整形状，拖动边框可缩放。按 Ctrl+Z 撤销。"));
    }

    // Runs for each shape that the scene reports as added. A label gets the text which the name
    // field holds at that moment, so later typing affects only later labels; for other shapes the
    // cast gives null. The hint then returns from drawing to editing.
    void takeIn(QGraphicsItem *shape)
    {
        if (auto *label = dynamic_cast<GraphicsTextItem *>(shape))
            label->seText(m_name->text());
        explainEditing();
    }

    void group()
    {
        DrawScene *scene = m_editor->getScene();
        // Fewer than two selected items are left alone. The new group is selected at once, so it
        // can be moved or ungrouped without another click.
        if (scene->selectedItems().size() > 1)
            scene->createGroup(scene->selectedItems(), true)->setSelected(true);
    }

    void ungroup()
    {
        // selectedItems() returns a list of its own, so destroying groups does not disturb the
        // loop. Selected items that are not groups give a null cast and are passed over.
        for (QGraphicsItem *item : m_editor->getScene()->selectedItems()) {
            if (auto *group = qgraphicsitem_cast<QGraphicsItemGroup *>(item))
                m_editor->getScene()->destroyGroup(group);
        }
    }

    // Works on a copy and turns it round, as the scene is taken to list the topmost shape first.
    // Written from below, the shapes are stacked in the same order again when they are loaded.
    template <class Shapes>
    static Shapes fromBelow(Shapes shapes)
    {
        std::reverse(shapes.begin(), shapes.end());
        return shapes;
    }

    QPolygonF toCamera(const QPolygonF &points) const
    {
        const DrawScene *scene = m_editor->getScene();
        QPolygonF scaled;
        // In a scene 1000 wide, x = 333 becomes 333 * 10000 / 1000 = 3330. Both axes are scaled
        // separately and rounded to whole numbers.
        for (const QPointF &point : points)
            scaled << QPoint(qRound(point.x() * 10000 / scene->width()), qRound(point.y() * 10000 / scene->height()));
        return scaled;
    }

    QHBoxLayout *m_buttons = new QHBoxLayout;
    WgtCustomDraw *m_editor = new WgtCustomDraw;
    QLabel *m_hint = new QLabel;
    QLineEdit *m_name = new QLineEdit(say("Walkway", "人行道")); // of the next label
    QString m_stored = R"({"key":"detectMap","minCoorX":0,"minCoorY":0,"maxCoorX":10000,"maxCoorY":10000,"value":[
        {"key":"polygon","value":0,"items":[{"xpos":3330,"ypos":1950},{"xpos":4500,"ypos":1980},{"xpos":4640,"ypos":4500},{"xpos":3390,"ypos":4730}]},
        {"key":"polygon","value":1,"items":[{"xpos":7500,"ypos":500},{"xpos":9980,"ypos":500},{"xpos":9980,"ypos":2900},{"xpos":7500,"ypos":2500}]}]})";
};

QWidget *openPage()
{
    auto *window = new CustomWindow;
    window->setWindowTitle(say("Kestrel Yard, camera 3: detection zones", "红隼货场，3 号摄像机：检测区域"));
    window->setClientWidget(new ZonePage);
    return window;
}

template <class Question>
auto askPage(tour::User &user, Question question)
{
    // The cast is unchecked and relies on the name "zonePage" being given to a ZonePage only,
    // which its constructor does. Questions get a const page, so they can read it but not edit it.
    return user.withWidget<QWidget>("zonePage",
                                    [&](QWidget &page) { return question(static_cast<const ZonePage &>(page)); });
}

// Uses the page in the coordinates of the camera image.
class Drawer
{
public:
    explicit Drawer(tour::User &user) : m_user(user) {}

    void click(const QPoint &place, Qt::MouseButton button = Qt::LeftButton)
    {
        m_user.click({"canvas", onCanvas(place)}, button);
    }

    void drag(const QPoint &from, const QPoint &to) { m_user.drag("canvas", {onCanvas(from), onCanvas(to)}); }

    void press(const char *button) { m_user.click(button); }

    QString zones()
    {
        return askPage(m_user, [](const ZonePage &page) { return page.zones(); });
    }

    // Counts the key that each polygon has in the JSON. Zones in a group are not counted, because
    // zones() leaves them out.
    int zoneCount() { return zones().count("polygon"); }

private:
    QPoint onCanvas(const QPoint &place)
    {
        // The page is asked anew for every place, so the conversion fits the view as it is at that
        // moment.
        return askPage(m_user, [&](const ZonePage &page) { return page.onCanvas(place); });
    }

    tour::User &m_user;
};

void drawZones(tour::User &user)
{
    Drawer drawer(user);
    user.step("stored zones lie over the picture");
    const QString stored = drawer.zones();
    EXPECT_EQ(drawer.zoneCount(), 2);

    user.step("a zone is being drawn with a click for each corner");
    drawer.press("Zone");
    for (const QPoint &corner : {QPoint(24, 564), QPoint(430, 400), QPoint(783, 339), QPoint(824, 370)})
        drawer.click(corner);
    user.moveTo({"canvas", QPoint(400, 540)});

    user.step("a right click closes it");
    drawer.click({123, 624}, Qt::RightButton);
    EXPECT_EQ(drawer.zoneCount(), 3);

    user.step("a corner is bent");
    drawer.drag({430, 400}, {404, 451});

    user.step("the zone is moved");
    // The point lies inside the zone, so the drag moves the whole of it, by 16 to the right and 8
    // up.
    drawer.drag({300, 520}, {316, 512});

    user.step("and stretched");
    // After that move the right edge of the frame is at 824 + 16 = 840. With (123, 624) as the
    // last corner the frame reaches from 331 to 616, so 474 is the middle of that edge.
    drawer.drag({840, 474}, {925, 474});

    user.step("all of that is undone");
    const QString drawn = drawer.zones();
    // Four steps are to be undone: drawing, bending, moving and stretching. One step more or less
    // recorded by the editor would make the comparison fail.
    for (int i = 0; i < 4; ++i)
        user.press(Qt::CTRL + Qt::Key_Z);
    EXPECT_EQ(drawer.zones(), stored);

    user.step("and done again");
    for (int i = 0; i < 4; ++i)
        user.press(Qt::CTRL + Qt::Key_Y);
    EXPECT_EQ(drawer.zones(), drawn);

    user.step("a line and a label are added");
    drawer.press("Line");
    drawer.drag({985, 278}, {1007, 374});
    drawer.press("Label");
    drawer.click({500, 510});
    drawer.click({250, 520});
    EXPECT_TRUE(drawer.zones().contains("\"line\""));
    EXPECT_TRUE(drawer.zones().contains("\"word\""));

    user.step("two zones are grouped");
    drawer.drag({300, 100}, {600, 430});
    drawer.press("Group");
    // Two of the three zones are now in the group, which leaves one to count.
    EXPECT_EQ(drawer.zoneCount(), 1);

    user.step("they move together");
    drawer.drag({500, 300}, {530, 294});

    user.step("they are taken apart, saved and deleted");
    drawer.press("Ungroup");
    const QString saved = drawer.zones();
    EXPECT_NE(saved, drawn);
    drawer.press("Save");
    // Nothing is clicked on the canvas in between, so this relies on both zones still being
    // selected after they were ungrouped.
    drawer.press("Delete");
    EXPECT_EQ(drawer.zoneCount(), 1);

    user.step("loading brings them back");
    drawer.press("Load");
    EXPECT_EQ(drawer.zones(), saved);
}

} // namespace

static const tour::TestCase zoneEditor("ZoneEditor", openPage, drawZones);
