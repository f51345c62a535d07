#pragma once

#include <QString>

// The URLs of the web pages that the main window shows, for the signed-in user and the chosen platform. Most carry
// tokens: log them through withoutQuery() only.
namespace pageurls {

enum AuthPage { AdminApplication, ViewerApplication, Email, Organisation };
QString authorisation(int page); // empty for an unknown one

QString systemManagement();
QString offlineAlarms();
QString alarmCentre();
QString voiceMail();
QString userManual();
QString emergencyPublicity(const QString &signOnId);
QString merrowDale();

QString villageHome();
QString villageManagement();
QString villageBigData(const QString &signOnToken);

// `screen` is a WgtBigScreenSetting::Screen. Empty for an unknown one, and for the elderly-care screen.
QString bigScreen(int screen);

// Asks the health service for the elderly-care screen. Returns its code, 200 for success. Blocks.
int requestElderlyCare(QString &url);

QString feedback();
QString map(); // of what is selected in the organisation tree
QString coordinatePicker(const QString &id, const QString &name, int type, const QString &lon, const QString &lat);

} // namespace pageurls
