#pragma once

class ModelStore;
class QModelIndex;

// Choosing cameras in the label and polling editors. The choice is the data core's checked-device list, which a tree
// shows as ticks. The list beside the tree is for reviewing it, and its own ticks mark the rows to be removed.
namespace cameraticks {

// For a click on the box of a camera or group. False when `limit` kept a camera from being ticked.
bool toggleInTree(ModelStore &tree, const QModelIndex &index, int limit);

// Rebuilds the list from the choice.
void listChosen(ModelStore &list);

void toggleRow(ModelStore &list, const QModelIndex &index);
void setAllRows(ModelStore &list, bool isTicked);
int tickedRowCount(const ModelStore &list);

// Also takes them out of the choice. The other rows keep their order.
void removeTickedRows(ModelStore &list, ModelStore &tree);

} // namespace cameraticks
