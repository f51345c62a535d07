#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTranslator>
#include <QXmlStreamReader>

#include <gtest/gtest.h>

namespace {

struct Text
{
    QString context, source, translation;
    bool finished = false;
    bool counts = false; // has plural forms
};

std::vector<Text> readTexts(const QString &fileName)
{
    QFile file(fileName);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    QXmlStreamReader xml(&file);
    std::vector<Text> texts;
    QString context;
    while (!xml.atEnd()) {
        if (xml.readNext() != QXmlStreamReader::StartElement)
            continue;
        if (xml.name() == "name") {
            context = xml.readElementText();
        } else if (xml.name() == "message") {
            texts.push_back({context, {}, {}, false, xml.attributes().value("numerus") == "yes"});
        } else if (xml.name() == "source") {
            texts.back().source = xml.readElementText();
        } else if (xml.name() == "translation") {
            texts.back().finished = !xml.attributes().hasAttribute("type");
            texts.back().translation = xml.readElementText(QXmlStreamReader::IncludeChildElements);
        }
    }
    EXPECT_FALSE(xml.hasError()) << qPrintable(fileName + ": " + xml.errorString());
    return texts;
}

bool isForeign(const Text &text, bool toChinese)
{
    static const QRegularExpression chinese("\\p{Han}"), latin("\\p{Latin}");
    // The titles of forms are class names that are never shown.
    static const QRegularExpression className("^([A-Z][a-z0-9]+){2,}$");
    if (toChinese)
        return text.source.contains(latin) && !text.source.contains(chinese) && !text.source.contains(className);
    return text.counts || text.source.contains(chinese);
}

// The placeholders ("%1" and so on), sorted.
QStringList places(const QString &text)
{
    static const QRegularExpression place("%L?([0-9]{1,2}|n)");
    QStringList found;
    for (auto match = place.globalMatch(text); match.hasNext();)
        found << match.next().captured(1);
    found.sort();
    found.removeDuplicates();
    return found;
}

QString faultOf(const Text &text, bool toChinese)
{
    if (!text.finished)
        return isForeign(text, toChinese) ? "is not translated" : "";
    return text.counts || places(text.translation) == places(text.source) ? "" : "loses a value";
}

} // namespace

TEST(Texts, AllAreCollectedAndTranslated)
{
    const QTemporaryDir folder;
    const QDir translations(TEST_DATA "/..");
    // Under other names: a class keeps its translations when it moves to another folder.
    for (const QString &file : translations.entryList({"*.ts"}))
        QFile::copy(translations.filePath(file), folder.filePath("moved-" + file));
    ASSERT_EQ(QProcess::execute(translations.filePath("collect"), {folder.path()}), 0);

    QString faults;
    for (const QString &file : QDir(folder.path()).entryList({"*.ts"}))
        for (const Text &text : readTexts(folder.filePath(file)))
            if (const QString fault = faultOf(text, file.endsWith("_zh.ts")); !fault.isEmpty())
                faults += QString("  %1: \"%2\" in %3 %4\n").arg(file, text.source, text.context, fault);
    EXPECT_TRUE(faults.isEmpty()) << "Run `cmake --build build/release --target texts`, then mend these texts in "
                                     "assets/translations/:\n"
                                  << qPrintable(faults);
}

TEST(Texts, ModulesLoadUnderTheirNames)
{
    const auto translate = [](const char *module, const char *context, const char *text) {
        QTranslator translator;
        EXPECT_TRUE(translator.load(QString(":/Orvane/Assets/transtrator/%1.qm").arg(module))) << module;
        return translator.translate(context, text).toStdString();
    };
    EXPECT_EQ(translate("qvuicommon_zh", "Fennick::TitleBar", "Close"), "关闭");
    EXPECT_EQ(translate("widgets_zh", "QPlatformTheme", "Cancel"), "取消");
    for (const char *module : {"dorvik_zh", "dorvik_en", "qvuicommon_en", "qvdatacore_zh", "qvdatacore_en"})
        EXPECT_TRUE(QFile::exists(QString(":/Orvane/Assets/transtrator/%1.qm").arg(module))) << module;
}
