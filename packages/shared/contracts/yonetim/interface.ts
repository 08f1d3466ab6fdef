/*
 * Declares how the menu, the look and the idle lock are read and changed. The menu has a schema
 * and a version of its own; the other settings travel together in one object, which each of their
 * update contracts returns whole, so that a caller can replace what it holds after any change.
 * Some settings belong to the user and others to the whole installation, which shows only in the
 * descriptions and permissions, not in the shape of the data.
 */
import { z } from 'zod';
import { IDLE_LOCK_MAX_MINUTES, IDLE_LOCK_MIN_MINUTES } from '../../access/sign-in.ts';
import { PALETTES, THEMES } from '../../yonetim/interface/appearance.ts';
import { MENU_GROUP_IDS, MENU_PRESETS, SIDEBAR_MODES } from '../../yonetim/interface/menu.ts';
import { defineProcedure } from '../define.ts';

const NO_MONTH = 'Görünüm ayarları muhasebe tutarını değiştirmez.';
/**
 * Built from the same limits that are checked below, so the text can't disagree with them.
 */
const IDLE_LOCK_RANGE = `Kilit süresi ${IDLE_LOCK_MIN_MINUTES} ile ${IDLE_LOCK_MAX_MINUTES} dakika arasında tam sayı olmalıdır.`;

/**
 * The two records hold switches by key. Their keys are plain strings here, while a change to a
 * heading must name one of MENU_GROUP_IDS, so a stored key that is no longer in that list still
 * passes on reading.
 */
export const menuConfigSchema = z.object({
  /** Heading id: true opens one that is closed by default, false closes one. */
  groups: z.record(z.string(), z.boolean()),
  /** Section key: false for a closed section. */
  sections: z.record(z.string(), z.boolean()),
  updatedAt: z.string().nullable(),
  updatedBy: z.string().nullable(),
  /** 0 when the menu was never changed. */
  version: z.int(),
  /** The installation is older than the headings that are closed by default. */
  upgraded: z.boolean(),
});
export type MenuConfig = z.output<typeof menuConfigSchema>;

export const menuGet = defineProcedure({
  name: 'menu.get',
  description: 'Kurulumun menü ayarını getirir: kapatılan ve açılan başlıklar ile sekmeler.',
  input: z.object({}),
  output: menuConfigSchema,
  permission: 'read',
});

/**
 * With `sectionId` the change is meant for one section, without it for the heading itself.
 * `expectedVersion` may be 0, because that is the version of a menu that was never changed: the
 * first change can state what it was based on too.
 */
export const menuUpdate = defineProcedure({
  name: 'menu.update',
  description:
    'Menüdeki bir başlığı ya da sekmeyi bütün kullanıcılar için açar veya kapatır; hiçbir veriyi silmez. Yalnız sahip ve yönetici kullanabilir.',
  input: z.object({
    groupId: z.enum(MENU_GROUP_IDS),
    sectionId: z.string().max(100).optional(),
    enabled: z.boolean(),
    expectedVersion: z.int().min(0).optional(),
  }),
  output: menuConfigSchema,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * The idle time is any whole number here; its limits are checked only on the way in, by
 * settings.updateSession.
 */
export const uiSettingsSchema = z.object({
  brand: z.object({
    name: z.string().nullable(),
    color: z.string().nullable(),
    footer: z.string().nullable(),
  }),
  theme: z.enum(THEMES),
  palette: z.enum(PALETTES),
  sidebarMode: z.enum(SIDEBAR_MODES),
  menuPreset: z.enum(MENU_PRESETS),
  idleLockMinutes: z.int(),
});
export type UiSettings = z.output<typeof uiSettingsSchema>;

export const settingsGet = defineProcedure({
  name: 'settings.get',
  description: 'Kullanıcının görünüm tercihlerini ve kurulumun markasını getirir. Hiçbir kaydı değiştirmez.',
  input: z.object({}),
  output: uiSettingsSchema,
  permission: 'read',
});

export const settingsUpdateTheme = defineProcedure({
  name: 'settings.updateTheme',
  description: 'Kullanıcının kendi tema tercihini kaydeder.',
  input: z.object({ theme: z.enum(THEMES) }),
  output: uiSettingsSchema,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

export const settingsUpdatePalette = defineProcedure({
  name: 'settings.updatePalette',
  description: 'Kullanıcının kendi renk paletini kaydeder.',
  input: z.object({ palette: z.enum(PALETTES) }),
  output: uiSettingsSchema,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Both fields are optional, so an empty object passes as well and asks for no change.
 */
export const settingsUpdateUi = defineProcedure({
  name: 'settings.updateUi',
  description: 'Kullanıcının kenar çubuğu tercihlerini kaydeder; gönderilmeyen tercih olduğu gibi kalır.',
  input: z.object({
    menuPreset: z.enum(MENU_PRESETS).optional(),
    sidebarMode: z.enum(SIDEBAR_MODES).optional(),
  }),
  output: uiSettingsSchema,
  permission: 'read',
  audit: true,
  periodExempt: NO_MONTH,
});

/**
 * Unlike the other settings contracts it asks for 'manageUsers', since the value counts for all
 * users. The same message is given to all three checks, so a fraction such as 7.5, a number below
 * the range and one above it read alike.
 */
export const settingsUpdateSession = defineProcedure({
  name: 'settings.updateSession',
  description: 'Oturumun kaç dakika boşta kalınca kilitleneceğini bütün kullanıcılar için kaydeder.',
  input: z.object({
    idleLockMinutes: z
      .int(IDLE_LOCK_RANGE)
      .min(IDLE_LOCK_MIN_MINUTES, IDLE_LOCK_RANGE)
      .max(IDLE_LOCK_MAX_MINUTES, IDLE_LOCK_RANGE),
  }),
  output: uiSettingsSchema,
  permission: 'manageUsers',
  module: 'yonetim',
  audit: true,
  periodExempt: NO_MONTH,
});

export const interfaceContracts = [
  menuGet,
  menuUpdate,
  settingsGet,
  settingsUpdateTheme,
  settingsUpdatePalette,
  settingsUpdateUi,
  settingsUpdateSession,
] as const;
