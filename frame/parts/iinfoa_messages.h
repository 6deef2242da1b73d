#pragma once

// Asks an information area whether it explains a menu's item.
constexpr unsigned long isExplainingMenu = 0xFFEF;
