#pragma once

#include <string>

/// Every class that content can name, with its base.
void PrintClasses();
/// Its fields with type and default, its operations and its states, and the records that its fields hold. Throws
/// when there is no such class.
void PrintClass(const std::string& name);
