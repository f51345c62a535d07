# The texts of the windows. The code has them in English, in tr("…"); assets/translations/ has them in Chinese, and
# in better English where the code's own is not good enough. After a change:
#
#     cmake --build build/release --target texts     collects the texts
#
# then fill in what the .ts files of your folder call "unfinished". A test names what is missing.
#
# The client loads one file for each module and language. Who links ModuleTexts has them as resources.

# Which folders feed which module; all others feed "dorvik".
set(qvuicommon_folders toolkit client/widgets)
set(qvdatacore_folders client/cloudapi client/restmgr client/core)
set(folders_without_texts assets build cmake testbed tour)

# A folder keeps its texts in files of its own, so that people who work side by side do not meet in one file:
# client/pages/alarms has client-pages-alarms_zh.ts.
set(collect ${CMAKE_BINARY_DIR}/texts/collect)
set(collect_commands)
set(dorvik_rooms)
set(qvuicommon_rooms)
set(qvdatacore_rooms)
