#include "NamedPictures.h"
#include "PictureFolder.h"

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include <gtest/gtest.h>

namespace {

class MissingPictures : public testing::Test
{
protected:
    QString write(const QString &name, const QByteArray &content)
    {
        const QString path = m_folder.filePath(name);
        QDir().mkpath(QFileInfo(path).path());
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(content);
        return path;
    }

    // What the build says when the table holds this line.
    QString problemOf(const QByteArray &line)
    {
        const PictureTable table(write("pictures.txt", "[colours]\nink  #3D5266\n[states]\ndisabled  40%\n"
                                                       "[:/Menu]\nfirst.png  16x16  close  ink\n" +
                                                           line));
        const SymbolLibrary symbols(QFileInfo(PICTURE_TABLE).path() + "/symbols", table.colours());
        return (table.problems() + PictureFolder(m_folder.filePath("made")).update(table.pictures(), symbols))
            .join('\n');
    }

    QTemporaryDir m_folder;
};

} // namespace

TEST_F(MissingPictures, FailByNameWhenTheirLineIsWrong)
{
    const struct
    {
        QByteArray line;
        QString problem;
    } cases[] = {
        {"next.svg  16 in 24x24  close  ink  disabled", ""},
        {"next.svg  24x24  clsoe  ink",
         "pictures.txt:7: :/Menu/next.svg: symbol \"clsoe\": neither our own drawings nor the icon theme have it"},
        {"next.svg  24x  close  ink",
         "pictures.txt:7: :/Menu/next.svg: \"24x\" is no size such as 24x24 or \"16 in 24x24\""},
        {"next.svg  30 in 24x24  close  ink",
         "pictures.txt:7: :/Menu/next.svg: in \"30 in 24x24\" the symbol is larger than the picture"},
        {"next.svg  24x24  close  imk", "pictures.txt:7: :/Menu/next.svg: there is no colour \"imk\""},
        {"next.tmp  24x24  close  ink", "pictures.txt:7: :/Menu/next.tmp can't be made"},
        {"next.gif  24x24  close  ink  spinning",
         "pictures.txt:7: :/Menu/next.gif: an animation is turning or leaving, not \"spinning\""},
        {"next.svg  24x24  close  ink  off", "pictures.txt:7: :/Menu/next.svg: there is no state \"off\""},
        {"first.png  24x24  close  ink", "pictures.txt:7: :/Menu/first.png stands in pictures.txt:6 already"},
        {"next.svg  24x24 close  ink",
         "pictures.txt:7: :/Menu/next.svg needs 4 or 5 columns with two blanks between them, not 3"},
    };
    for (const auto &[line, problem] : cases)
        EXPECT_EQ(problemOf(line), problem) << line.constData();
}

TEST_F(MissingPictures, FailByNameWhenOnlyTheCodeNamesThem)
{
    write("client/Menu.cpp", R"(QIcon(":/Menu/a b.png"), QIcon(":/Menu/gone.png"), load("C:/x.png https://host/x.png")
QString(":/Menu/%1_nor.svg"), QString(":/Menu/%1_old.svg"))");
    write("client/Menu.ui", "<string>QLabel { image: url(:/Menu/gone.gif); }</string>");
    write("client/tests/MenuTest.cpp", R"(":/Menu/of a test.png")");

    const NamedPictures named(m_folder.path());
    EXPECT_EQ(named.missingIn({":/Menu/a b.png", ":/Menu/Stop_nor.svg"}),
              QStringList({"client/Menu.cpp:1: :/Menu/gone.png is not in assets/pictures.txt",
                           "client/Menu.cpp:2: :/Menu/%1_old.svg is not in assets/pictures.txt",
                           "client/Menu.ui:1: :/Menu/gone.gif is not in assets/pictures.txt"}));
}
