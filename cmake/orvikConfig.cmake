include(${CMAKE_CURRENT_LIST_DIR}/orvikTargets.cmake)
include(${CMAKE_CURRENT_LIST_DIR}/resources.cmake)
