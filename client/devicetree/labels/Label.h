#pragma once

#include <QJsonArray>
#include <QJsonObject>
#include <QString>
#include <QVector>

#include <array>
#include <optional>

class DeviceInfo;

// A label of cameras, as the service sends it and the store and device records keep it.
struct Label
{
    enum Type { Preset = 1, Custom = 2 };
    static constexpr int notCreated = -1; // the id of a custom label that the service does not have yet

    int id = 0;
    int type = Custom;
    QString name;
    QString branchId;

    // Another organisation has made it, so this one can neither give nor take it.
    bool isForeign() const;
};
using Labels = QVector<Label>;

Labels labelsFromJson(const QJsonArray &records);
QJsonArray labelsToJson(const Labels &labels);
QVariantList idsOf(const Labels &labels);

// The "data" of a response; nothing when the request has failed.
std::optional<Labels> labelsOfReply(const QJsonObject &reply);

// The service knows the preset labels by these names, in every language.
extern const std::array<const char *, 4> presetLabelNames;

// A label's name as the operator reads it: that of a preset is translated.
QString labelText(const QString &name);

// The icon of a preset label, by its number from 1 to 4; else an empty path.
QString presetLabelIcon(int number);

// The service's limits; 0 when they are not known.
struct LabelLimits
{
    static LabelLimits fetch(); // handles events while it waits

    int camerasPerUpdate = 0;
    int labelsPerBranch = 0; // the presets included
    int labelsPerCamera = 0;
};

// Puts them into a camera's record, from which the trees paint and sort it.
void keepLabels(DeviceInfo &device, const Labels &labels);

// Makes all organisation trees paint and sort their cameras again.
void announceLabelChange();

void reportFailedLabelChange();
