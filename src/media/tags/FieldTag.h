#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "tags/Tag.h"
#include "tags/TagPlaces.h"

namespace lorimel {

// A tag that has texts under names. Where those of a field stand is told by one table for all formats.
class FieldTag : public Tag {
  public:
    using Texts = std::vector<std::string>;

    std::string read(VQTagKey key) const override;
    bool canHold(VQTagKey key, const std::string& value) const override;

    virtual Texts values(std::string_view name) const = 0;
    virtual std::string text(std::string_view name) const; // the values as one
    // Without values nothing is left there.
    virtual void setValues(std::string_view name, const Texts& values) = 0;

  protected:
    explicit FieldTag(Places TagField::*places) : m_places(places) {}
    void store(VQTagKey key, const std::string& value) override;

  private:
    std::string read(const TagField& field, const Place& place) const;

    Places TagField::*m_places;
};

} // namespace lorimel
