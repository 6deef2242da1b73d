/*
 * Gives the drag option its one definition, off until set.
 */
#include "idm.hpp"

constinit IBase::Boolean IDM::dragOption = false;
