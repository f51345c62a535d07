#pragma once

#include "core/OsdTextMap.h"

#include <QFrame>

#include <array>
#include <string>

class QStackedWidget;
class QTableWidget;
class WgtCameraInfoEditAlert;

// The page for the texts in the lower corners of a camera's video. They are kept in the data core's text map, and a
// save sends that whole map.
class WgtOsdSetting : public QFrame
{
    Q_OBJECT

public:
    enum Page { EditorPage, TablePage };

    explicit WgtOsdSetting(QWidget *parent = nullptr);

    void setDevice(const std::string &deviceId, const std::string &deviceToken);

    void refreshOsdText();
    void setCurrentPage(int index);

public slots:
    void slot_didClickedEditBtn(int type);
    void slot_willSaveOsd(OSDLocationType locationType, QString osdText);

private:
    void setUpTable();
    void showText(OSDLocationType corner, const QString &text);
    bool send(OSDLocationType corner, const QStringList &lines);

    QStackedWidget *const m_pages;
    WgtCameraInfoEditAlert *const m_editor;
    QTableWidget *const m_table;
    std::string m_deviceId;
    std::string m_deviceToken;
    std::array<QString, 2> m_shownTexts; // by corner; empty where the table shows the placeholder
    bool m_isRefused = false;            // the save for which the editor is about to close
};
