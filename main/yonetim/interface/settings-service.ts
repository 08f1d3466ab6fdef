/*
 * Reads and changes the look of the program for one user, and the idle time after which sessions
 * lock. Personal choices are kept in one object per user, and `readSettings` lays them over the
 * installation's values and the built-in ones. Each update saves and then returns the full
 * settings read afresh, so the caller need not ask again.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  settingsGet,
  settingsUpdatePalette,
  settingsUpdateSession,
  settingsUpdateTheme,
  settingsUpdateUi,
  type UiSettings,
} from '#shared/contracts/yonetim/interface.ts';
import { SETTING_KEYS } from '#shared/settings/setting-keys.ts';
import { DEFAULT_PALETTE, isPalette, isTheme } from '#shared/yonetim/interface/appearance.ts';
import {
  DEFAULT_MENU_PRESET,
  DEFAULT_SIDEBAR_MODE,
  isMenuPreset,
  isSidebarMode,
} from '#shared/yonetim/interface/menu.ts';
import type { Db } from '../../db/connection.ts';
import { getSetting, putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { idleLockMinutesOf } from '../../security/session-user.ts';

/**
 * The three personal updates differ only in the fields their contracts let through, so one handler
 * merges them all.
 */
export function registerSettingsService(router: Router): void {
  router.handle(settingsGet, (_input, ctx) => readSettings(ctx));
  for (const contract of [settingsUpdateTheme, settingsUpdatePalette, settingsUpdateUi])
    router.handle(contract, updateOwn);
  router.handle(settingsUpdateSession, updateSession);
}

/** The fields of a stored object; a setting that is missing or has another form reads as none. */
function fieldsOf(db: Db, key: string): Record<string, unknown> {
  const value = getSetting(db, key);
  return typeof value === 'object' && value !== null ? { ...value } : {};
}

/**
 * An empty text counts as not set, so the brand fields are either null or have content.
 */
const textOf = (value: unknown) => (typeof value === 'string' && value ? value : null);

/** The user's own choice, then the installation's, then the program's. */
export function readSettings({ db, user }: HandlerContext): UiSettings {
  // Without a signed-in user only the installation's and built-in values apply. Each theme and
  // palette is tested on its own, so an unknown value falls through to the next level: `mor` over
  // `koyu` gives `koyu`. The sidebar mode and menu preset have no installation level and go
  // straight to the built-in value.
  const own = user ? fieldsOf(db, SETTING_KEYS.userUi(user.id)) : {};
  const defaults = fieldsOf(db, SETTING_KEYS.uiDefaults);
  const brand = fieldsOf(db, SETTING_KEYS.brand);
  return {
    brand: { name: textOf(brand.name), color: textOf(brand.color), footer: textOf(brand.footer) },
    theme: [own.theme, defaults.theme].find(isTheme) ?? 'sistem',
    palette: [own.palette, defaults.palette].find(isPalette) ?? DEFAULT_PALETTE,
    sidebarMode: isSidebarMode(own.sidebarMode) ? own.sidebarMode : DEFAULT_SIDEBAR_MODE,
    menuPreset: isMenuPreset(own.menuPreset) ? own.menuPreset : DEFAULT_MENU_PRESET,
    idleLockMinutes: idleLockMinutesOf(db),
  };
}

type OwnChoices = Partial<Pick<UiSettings, 'theme' | 'palette' | 'sidebarMode' | 'menuPreset'>>;

function updateOwn(choices: OwnChoices, ctx: HandlerContext): UiSettings {
  // The key comes from the session and not from the input, so a user can change only their own
  // choices.
  const key = SETTING_KEYS.userUi(ctx.requireUser().id);
  // The new choices are spread last and win, while stored fields that were not sent are kept.
  // Without this merge, saving a theme would drop the palette.
  putSetting(ctx.repo, key, { ...fieldsOf(ctx.db, key), ...choices });
  return readSettings(ctx);
}

function updateSession(input: InputOf<typeof settingsUpdateSession>, ctx: HandlerContext): UiSettings {
  const { idleLockMinutes } = input;
  // Read before the save, or the audit entry would show the new value on both sides.
  const before = { idleLockMinutes: idleLockMinutesOf(ctx.db) };
  putSetting(ctx.repo, SETTING_KEYS.session, input);
  ctx.audit({ entityTable: 'settings', entityId: SETTING_KEYS.session, before, after: input });
  // Open sessions keep their limit in memory and have to be told. Waiting for the commit keeps
  // them from taking over a limit whose save was rolled back.
  ctx.afterCommit(() => ctx.sessions.setIdleLockMinutes(idleLockMinutes));
  return readSettings(ctx);
}
