#pragma once

#include <filesystem>
#include <string>
#include <vector>

/// The mistakes in the examples of all pages in a folder, with page and line. An example is a block of code
/// that begins with "```scene" for a scene, or with "```content/PATH" for any file of the content. The
/// examples of a page are laid over the content together; blocks of one path make one file.
std::vector<std::string> CheckDocumentExamples(const std::filesystem::path& folder);
