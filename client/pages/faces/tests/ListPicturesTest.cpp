/*
 * Checks how ListPictures schedules its downloads: a few at a time, rows in view first, none while
 * the list is hidden, and no standstill after failures. load() passes rows whose callbacks note
 * their number in `shown`, while requested() reads from the service which photos were asked for.
 * Tests compare these two sets, and steer the priority through inView.
 */
#include "pages/faces/ListPictures.h"
#include "core/tests/SessionTest.h"

#include <QSet>
#include <QWidget>

namespace {

// Row n shows the service's photo n.
class ListPicturesTest : public SessionTest
{
protected:
    ListPicturesTest() { list.show(); }

    void load(int firstRow, int count)
    {
        std::vector<ListPictures::Picture> wanted;
        for (int row = firstRow; row < firstRow + count; ++row) {
            rows[row].setProperty("number", row);
            // The callback runs after this loop has ended, so it copies the row number.
            wanted.push_back({QString::fromStdString(service.url()) + "/faces/photos/" + QString::number(row),
                              &rows[row], [this, row](const QPixmap &picture, qint64 fileSize) {
                                  EXPECT_TRUE(!picture.isNull() && fileSize > 0);
                                  shown.insert(row);
                              }});
        }
        pictures.load(wanted);
    }

    QSet<int> requested() const
    {
        QSet<int> found;
        for (int row = 1; row < int(std::size(rows)); ++row) {
            if (requestCount("faces/photos/" + std::to_string(row)) > 0)
                found.insert(row);
        }
        return found;
    }

    // Index 0 is left out, so that rows 1 to 18 match the photo numbers.
    QObject rows[19];
    QSet<int> inView, shown;
    QWidget list;
    // Declared after inView and list, which it uses, so it is also destroyed before them.
    ListPictures pictures{&list,
                          [this](const QObject *row) { return inView.contains(row->property("number").toInt()); }};
};

} // namespace

TEST_F(ListPicturesTest, AreLoadedAFewAtATimeAndThoseInViewFirst)
{
    service.silence({"faces/"});
    inView = {8, 9};
    load(1, 10);
    EXPECT_TRUE(waitFor([&] { return requested().size() >= 6; }));
    // Six at once: 8 and 9 are in view, then 1 to 4 follow in list order.
    EXPECT_EQ(requested(), (QSet<int>{1, 2, 3, 4, 8, 9}));

    load(11, 2);
    EXPECT_TRUE(waitFor([&] { return requested().contains(11) && requested().contains(12); }))
        << "they don't wait for those of the former list";
    // The six from before plus 11 and 12; rows 5, 6, 7 and 10 of the former list were not
    // requested.
    EXPECT_EQ(requested().size(), 8);
}

TEST_F(ListPicturesTest, StayWhereTheNextListHasThemToo)
{
    load(1, 4);
    EXPECT_TRUE(waitFor([&] { return shown.size() == 4; }));
    shown.clear();
    load(3, 4);
    // No waiting here: pictures 3 and 4 must be handed over within load() itself.
    EXPECT_EQ(shown, (QSet<int>{3, 4}));
    EXPECT_TRUE(waitFor([&] { return shown.size() == 4; }));
    EXPECT_EQ(requestCount("faces/photos/3"), 1);
}

TEST_F(ListPicturesTest, WaitWhileNobodySeesThem)
{
    list.hide();
    load(1, 10);
    EXPECT_EQ(requested(), QSet<int>());
    list.show();
    EXPECT_TRUE(waitFor([&] { return shown.size() == 10; }));
}

TEST_F(ListPicturesTest, AreNotHeldUpByThoseThatFail)
{
    service.addFault("faces/photos/1", {Fault::CutOff});
    service.addFault("faces/photos/2", {Fault::NotJson});
    service.addFault("faces/photos/3", {Fault::Busy});
    load(1, 9);
    rows[9].setProperty("number", 0);
    // Nine rows less the three faulty ones.
    EXPECT_TRUE(waitFor([&] { return shown.size() == 6; }));
    EXPECT_EQ(shown, (QSet<int>{4, 5, 6, 7, 8, 9}));
}
