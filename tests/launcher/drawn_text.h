// What the last frame says, as the player reads it: for tests that look at a page.
#pragma once

#include <gtest/gtest.h>

#include <initializer_list>
#include <string>

// Every text in the order in which it was drawn, a line each.
std::string DrawnText();

// Whether they are among it, one after the other.
testing::AssertionResult Shows(std::initializer_list<std::string> texts);
