/*
 * Gives tests a settings window and the steps a user takes in it: open a camera, pick a page, save
 * a text. Pages are reached through the button group, whose ids are the page numbers.
 */
#pragma once

#include "DeviceSettingsTest.h"
#include "pages/devicesettings/WgtSettingsMain.h"

#include <QButtonGroup>
#include <QStackedWidget>
#include <QTextEdit>

class WindowTest : public DeviceSettingsTest
{
protected:
    void open(const QString &id)
    {
        window.setDevice(id.toStdString(), {}, device(id)->getToken().toStdString());
        window.ShowSetting();
    }

    std::vector<int> offeredPages() const
    {
        // Asks isHidden, which tells whether the button itself was hidden, even if the window is
        // not shown.
        const auto &buttons = the<QButtonGroup>(the<WgtButtonSwitch>(window));
        std::vector<int> pages;
        for (int page = BasicPage; page <= StoragePage; ++page) {
            if (!buttons.button(page)->isHidden())
                pages.push_back(page);
        }
        return pages;
    }

    QWidget &pick(int page)
    {
        the<QButtonGroup>(the<WgtButtonSwitch>(window)).button(page)->click();
        return *the<QStackedWidget>(window, "stgWgt_Main").currentWidget();
    }

    // Without a text, the stored one is saved again.
    void saveText(const char *editButton, const std::optional<QString> &text = {})
    {
        // The page must be current before its edit button is clicked.
        QWidget &page = pick(OsdPage);
        the(page, editButton).click();
        if (text)
            the<QTextEdit>(page).setPlainText(*text);
        the(page, "pBtn_Confirm").click();
    }

    WgtSettingsMain window;
};
