#pragma once

#include <QMetaType>
#include <QModelIndex>
#include <QString>

#include <memory>
#include <vector>

// A node of a ModelTree. Delegates read it through an index: `store_node::of(index)->info`.
// A copy has copies of all descendants. Its `parent` still points into the model, so it is only valid until the model
// changes: receivers of queued signals must not follow it.
template <typename Info>
struct MODEL_TREE_ITEM
{
    using List = std::vector<std::unique_ptr<MODEL_TREE_ITEM>>;

    MODEL_TREE_ITEM() = default;
    explicit MODEL_TREE_ITEM(Info nodeInfo) : info(std::move(nodeInfo)) {}
    MODEL_TREE_ITEM(const MODEL_TREE_ITEM &other) { *this = other; }

    MODEL_TREE_ITEM &operator=(const MODEL_TREE_ITEM &other)
    {
        List copies;
        for (const auto &child : other.children) {
            copies.push_back(std::make_unique<MODEL_TREE_ITEM>(*child));
            copies.back()->parent = this;
        }
        row = other.row;
        level = other.level;
        position = other.position;
        parent = other.parent;
        info = other.info;
        children = std::move(copies);
        return *this;
    }

    // Null for an invalid index.
    static MODEL_TREE_ITEM *of(const QModelIndex &index)
    {
        return static_cast<MODEL_TREE_ITEM *>(index.internalPointer());
    }

    int row = 0;      // the place among its siblings in the default order
    int level = 0;    // 0 at the top
    int position = 0; // the place among its siblings now; differs from `row` after sorting
    MODEL_TREE_ITEM *parent = nullptr;
    Info info;
    List children;
};

// The check box of a row in the organisation trees. For a branch or group it sums up the cameras below.
enum TreeCheckState : int { CHECK_NONE = -1, CHECK_TICKED = 0, CHECK_UNTICKED = 1, CHECK_DISABLED = 2 };

struct _DEVICE_ITEM_INFO
{
    int kind = 0;
    QString name;
    QString deviceId;
    bool selected = false;
    int checkState = CHECK_NONE;
};
using DEVICE_ITEM_INFO = _DEVICE_ITEM_INFO;

enum StoreNodeType : qint8 {
    NODE_BRANCH = 0, // also the root of search results
    NODE_GROUP = 1,  // holds the own cameras of a branch that also has child branches
    NODE_CAMERA = 2
};

struct _STORE_ITEM_INFO
{
    qint8 type = NODE_BRANCH;
    QString name;         // a camera carries the name of its parent
    QString storeId;      // groups and cameras carry the id of their branch
    int onlineCount = -1; // while it is not known
    int deviceCount = 0;
    qint16 hasChildren = 0;   // non-zero when the row can be expanded, whether its children are loaded or not
    qint16 directCameras = 0; // 1 when the branch holds its cameras without a group
    bool camerasLoaded = false;
    bool moreCameras = false; // the service has more cameras than are listed
    bool isPartial = false;   // cameras are missing: they are on their way, or could not be loaded
    int checkState = CHECK_NONE;
    bool listRow = false; // a row of an editor's flat list of selected cameras
    _DEVICE_ITEM_INFO device;
};
using STORE_ITEM_INFO = _STORE_ITEM_INFO;

// The `kind` of follow and polling nodes.
enum RowKind : int { ROW_DEVICE = 0, ROW_GROUP = 1 };

struct _FOLLOW_ITEM_INFO
{
    qint16 hovered = 0;
    QString name;
    QString deviceId;
    QString groupId;
    int expanded = 0; // toggled by the delegate
    int kind = ROW_GROUP;
};
using FOLLOW_ITEM_INFO = _FOLLOW_ITEM_INFO;

struct _POLLING_ITEM_INFO
{
    QString name;
    QString id; // of the task, or of the store for the top-level node
    QString deviceId;
    int interval = 0; // seconds
    int cameraCount = 0;
    int kind = ROW_GROUP;
};
using POLLING_ITEM_INFO = _POLLING_ITEM_INFO;

using store_node = MODEL_TREE_ITEM<_STORE_ITEM_INFO>;
using device_node = MODEL_TREE_ITEM<_DEVICE_ITEM_INFO>;
using follow_node = MODEL_TREE_ITEM<_FOLLOW_ITEM_INFO>;
using polling_node = MODEL_TREE_ITEM<_POLLING_ITEM_INFO>;

Q_DECLARE_METATYPE(store_node)
Q_DECLARE_METATYPE(store_node *)
