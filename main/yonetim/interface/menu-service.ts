/*
 * Stores which headings and sections of the menu are open, as overrides of the program's defaults
 * in a single setting. A change passes the role check, the lock check and the version check before
 * `changed` works out the new overrides. They are then saved, audited and announced, and the
 * caller gets the configuration as it reads after the save.
 */
import { ADMIN_ROLES } from '#shared/access/roles.ts';
import type { InputOf } from '#shared/contracts/define.ts';
import { type MenuConfig, menuGet, menuUpdate } from '#shared/contracts/yonetim/interface.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import {
  LOCKED_MENU_GROUPS,
  LOCKED_MENU_SECTIONS,
  MENU_CAKISMA_MESAJI,
  MENU_SECTION_IDS,
  type MenuOverrides,
  menuGroupDefault,
  menuSectionKey,
  parseMenuOverrides,
} from '#shared/yonetim/interface/menu.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting, getSettingRow, putSetting } from '../../db/stores/settings.ts';
import { getUser } from '../../db/stores/users/users.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';

const KEY = SETTING_KEYS.menuConfig;

export function registerMenuService(router: Router): void {
  router.handle(menuGet, (_input, ctx) => readMenuConfig(ctx.db));
  router.handle(menuUpdate, update);
}

/**
 * A menu that was never saved has version 0, the same value `update` compares with, so a client
 * can send back what it read here. The stored user id is turned into a display name, or null if no
 * such user is found. `upgraded` is true when no first version is on record.
 */
export function readMenuConfig(db: Db): MenuConfig {
  const row = getSettingRow(db, KEY);
  return {
    ...parseMenuOverrides(getSetting(db, KEY)),
    updatedAt: row?.updatedAt ?? null,
    updatedBy: (row?.updatedBy && getUser(db, row.updatedBy)?.displayName) || null,
    version: row?.version ?? 0,
    upgraded: !getSettingRow(db, SETTING_KEYS.firstVersion),
  };
}

type Change = InputOf<typeof menuUpdate>;

/**
 * Ignores `enabled`, so a locked place cannot be sent even to open it. The locked sections are
 * tested before the known ones and so get their own message; a heading without listed sections
 * refuses them all.
 */
function refuseLocked({ groupId, sectionId }: Change): void {
  if (sectionId === undefined) {
    if (LOCKED_MENU_GROUPS.includes(groupId))
      throw new ZvError(
        'DOGRULAMA',
        'Bu başlık kapatılamaz: kapanırsa programın yönetimine ve açılış ekranına ulaşılamaz.',
      );
    return;
  }
  if (LOCKED_MENU_SECTIONS.includes(menuSectionKey(groupId, sectionId)))
    throw new ZvError(
      'DOGRULAMA',
      'Modüller ve menü sekmesi kapatılamaz: kapanırsa kapatılan başlıkları geri açacak yer kalmaz.',
    );
  if (!MENU_SECTION_IDS[groupId]?.includes(sectionId))
    throw new ZvError('DOGRULAMA', 'Bu başlıkta böyle bir sekme yok; sekme kimliği geçersiz.');
}

/** Only what differs from the defaults is kept. */
function changed(
  { groups, sections }: MenuOverrides,
  { groupId, sectionId, enabled }: Change,
): MenuOverrides {
  // Chooses the map to change, the key in it and the default. Sections have no table of defaults
  // here: each counts as open.
  const [map, key, usual] =
    sectionId === undefined
      ? [groups, groupId, menuGroupDefault(groupId)]
      : [sections, menuSectionKey(groupId, sectionId), true];
  // Copies the map without the key and leaves the old one untouched, as `update` still needs it as
  // `before` for the audit.
  const { [key]: _, ...others } = map;
  // Only opening a place that is open by default drops its entry. With `banka` open by default,
  // closing it gives { banka: false } and opening it gives {}; a closed place is stored as false
  // whatever its default.
  const next = enabled && usual ? others : { ...others, [key]: enabled };
  return sectionId === undefined ? { groups: next, sections } : { groups, sections: next };
}

function update(input: Change, ctx: HandlerContext): MenuConfig {
  if (!ADMIN_ROLES.includes(ctx.requireUser().role))
    throw new ZvError('YETKI_YOK', 'Menüyü yalnız sahip ve yönetici değiştirebilir.');
  refuseLocked(input);
  const row = getSettingRow(ctx.db, KEY);
  // The version is optional: a caller that leaves it out skips this check. The current row goes
  // along with the error, so the caller can see what it collided with.
  if (input.expectedVersion !== undefined && input.expectedVersion !== (row?.version ?? 0))
    throw new ZvError('SURUM_CAKISMASI', MENU_CAKISMA_MESAJI, { table: 'settings', id: KEY, current: row });

  const before = parseMenuOverrides(getSetting(ctx.db, KEY));
  const after = changed(before, input);
  const { groupId, sectionId, enabled } = input;
  // Passes on the version of the row read above, not the caller's, so the save is tied to that row
  // even when the caller sent none. It is undefined for the first save.
  putSetting(ctx.repo, KEY, after, {
    expectedVersion: row?.version,
    reason: enabled ? 'Menü yeri açıldı.' : 'Menü yeri kapatıldı.',
  });
  const place = sectionId === undefined ? groupId : menuSectionKey(groupId, sectionId);
  ctx.audit({
    entityTable: 'settings',
    entityId: KEY,
    before,
    after,
    reason: `${place}: ${enabled ? 'açıldı' : 'kapatıldı'}`,
  });
  ctx.emit('settings.changed', { key: KEY });
  // Read again and not built from `after`, because the version, time and user come from the saved
  // row.
  return readMenuConfig(ctx.db);
}
