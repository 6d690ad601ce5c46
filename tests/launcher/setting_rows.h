// For tests of what the settings' rows offer: the rows as a category makes them from the options.
#pragma once

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "launcher/settings/categories.h"
#include "tests/launcher/app_test.h"

class SettingRowsTest : public AppTest {
 protected:
  using ChoiceTexts = std::vector<std::string>;

  template <typename AddRows>
  std::vector<launcher::SettingRow> Rows(AddRows add_rows) {
    // Rows are a snapshot of the options: after a change they have to be made again.
    launcher::RowList list;
    const launcher::Options& options = app_->options;
    const launcher::Size output = options.OutputSize();
    add_rows({*app_, list, output, launcher::AspectOf(output, options.aspect)});
    return std::move(list.rows);
  }

  static const launcher::SettingRow& Find(const std::vector<launcher::SettingRow>& rows, const std::string& key) {
    const auto row = std::ranges::find(rows, key, &launcher::SettingRow::key);
    EXPECT_NE(row, rows.end()) << key;
    // EXPECT_NE does not end the test, so some row must be returned, and rows must not be empty.
    // The result points into rows: from a temporary vector, copy it or use it within the same
    // statement.
    return row == rows.end() ? rows.front() : *row;
  }

  static ChoiceTexts Texts(const launcher::SettingRow& row) {
    ChoiceTexts texts;
    for (const launcher::RowChoice& choice : row.choices) texts.push_back(choice.text);
    return texts;
  }
};
