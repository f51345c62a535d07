#pragma once

#include "pages/aisettings/common/DetectionPage.h"

class QGraphicsItem;
class QLineEdit;
class QVBoxLayout;

// What both generations of the page for objects thrown from a height share: detection zones, shield zones, floor
// labels and five levels of sensitivity.
class ThrownObjectPageBase : public DetectionPage
{
    Q_OBJECT

public:
    void refreshPicture() override;

    // An empty text stands for the number in the floor field, or else the next one.
    void addFloorItem(int x, int y, QString text);
    void deleteSelectedFloor();

public slots:
    void OnButtonClicked();
    virtual void OnSave() = 0;
    virtual void OnItemTextSelected(QGraphicsItem *item);
    void OnTextChanged(const QString &number);

protected:
    // `floorWord` follows the number in each label, and is stored with it.
    ThrownObjectPageBase(const char *name, const QString &floorWord, QWidget *parent);

    // These arm the canvas, if the page's limits allow another zone.
    virtual void drawDetectionZone() = 0;
    virtual void drawShieldZone() = 0;
    virtual int maxFloors() const = 0;

    void resetSettings() override;

    // From 1 to 5; anything else is none, which reads as 0.
    int sensitivityLevel() const;
    void showSensitivityLevel(int level, bool enabled = true);

    QFormLayout *const m_otherSettings;
    QVBoxLayout *const m_floorRows;
    QLineEdit *const m_floorNumber;

private:
    QPushButton *makeTool(const char *name, const QString &text);
    QWidget *makeFloorTools();
    void addOtherSettings();
    void drawLine();

    QPushButton *const m_deleteFloor; // hidden until there is a label
    const QString m_floorWord;
    QButtonGroup *const m_sensitivityGroup;
};
