#pragma once

// Gives the application its fonts, colours, style and style sheet. Call it before the first window exists.
void applyTheme();

// Makes the texts of the client, Qt's own dialogs and the calendars Chinese or English, for windows created later.
void applyLanguage(bool chinese);
