#pragma once

class QString;

// Saves what a URL has. An image is converted to the format that the file's suffix names. Returns false, and leaves no
// partial file, when anything fails. Blocks.
bool downloadFile(const QString &url, const QString &path, bool isImage);
