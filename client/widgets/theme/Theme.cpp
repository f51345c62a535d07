/*
 * Sets the look and the language of the whole application through qApp, so a QApplication must
 * exist before either function runs. applyLanguage can be called again to switch languages, since
 * it first clears away what an earlier call installed.
 */
#include "widgets/theme/Theme.h"

#include "globals/TranslationModules.h"
#include "widgets/theme/ClientStyle.h"

#include <PlatformFonts/Fonts.h>

#include <QApplication>
#include <QFile>
#include <QLocale>
#include <QTranslator>

void applyTheme()
{
    auto *style = new ClientStyle;
    // The application takes ownership of the style, so nothing here deletes it.
    QApplication::setStyle(style);
    QApplication::setPalette(style->standardPalette());

    QFile styleSheet(":/Assets/Qss/Orvane.qss");
    if (styleSheet.open(QIODevice::ReadOnly))
        qApp->setStyleSheet(QString::fromUtf8(styleSheet.readAll()));
    // Last: a change of the style brings the desktop's own fonts back.
    fonts::prepare();
}

void applyLanguage(bool chinese)
{
    // A translator's destructor removes it from the application, so the old language does not
    // linger beneath the new one.
    qDeleteAll(qApp->findChildren<QTranslator *>(QString(), Qt::FindDirectChildrenOnly));

    QStringList files;
    for (const QString &module : g_translationModules)
        files << module + (chinese ? "_zh" : "_en");
    if (chinese)
        files << "widgets_zh";
    for (const QString &file : files) {
        auto *translator = new QTranslator(qApp);
        translator->load(":/Orvane/Assets/transtrator/" + file + ".qm");
        QApplication::installTranslator(translator);
    }
    QLocale::setDefault(chinese ? QLocale::Chinese : QLocale::English);
}
