#pragma once

#include "client/data/FashionVO.h"
#include "client/data/MonsterData.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// The record of a hero who may wear a costume.
class StarData : public MonsterData {
public:
    StarData() : MonsterData(heroTable) {}

    void resetDefaultSrc() override {
        MonsterData::resetDefaultSrc();
        fashion_clothes_id(0);
    }

    std::int32_t gender() const { return readCached(cachedValues.gender, &ActorRow::gender); }
    bool isBoss() const override { return false; }

    /// The costume, a row of the table "fashion"; 0: none.
    std::int32_t fashion_clothes_id() const { return _fashion_clothes_id; }
    void fashion_clothes_id(std::int32_t id) {
        _fashion_clothes_id = id;
        _clothVo = id == 0 ? nullptr : engine::make<FashionVO>(id);
    }
    const std::shared_ptr<FashionVO>& clothVo() const { return _clothVo; }

    const std::string& srcCid() const override {
        return _clothVo ? _clothVo->getModelFile() : modelWithoutCostume();
    }
    const std::string& modelSrc() const override {
        return _clothVo ? _clothVo->getModelId() : modelWithoutCostume();
    }

private:
    const std::string& modelWithoutCostume() const { return readCached(cachedValues.model, &ActorRow::jid); }

    std::int32_t _fashion_clothes_id = 0;
    std::shared_ptr<FashionVO> _clothVo;
};

}  // namespace client
