#pragma once
// Items and materials. The tables store the numbers: they stay as they are.
// Weapons, Armors and Accessories name groups.
#include "engine/core/Record.hpp"

ENUM(WdItemType, None = 0, Weapons = 1, Bow = 2, Sword = 3, Staff = 4, Boomerang = 5, Gun = 106, Bomb = 107,
     Bone = 108, Armors = 6, Armor = 7, Helmet = 8, Shield = 9, Gloves = 10, Boots = 11, Accessories = 12,
     Amulet = 13, Ring = 14, Pickaxe = 15)
ENUM(WdResourceCategory, None, Nature, Tile, Key, Book, Artifact, Scroll, Tube, Land, PortalScroll, Potion,
     Coin, Heart, Heal, Rebirth, PartyCard)
ENUM(WdMaterialDeco, None, Light1, Light2)
ENUM(WdArtifactCategory, None, Rune, Food, Special)
ENUM(WdResourceType, None = 0, Material = 1, Item = 2, Artifact = 3, Pickaxe = 4, Building = 5, Skill = 6,
     ArtifactSlots = 10, RandomItem = 100, RandomWeapons = 101, RandomArmors = 102, RandomRing = 103,
     RandomAccessories = 104, RandomMaterial = 110, RandomArtifact = 120)
