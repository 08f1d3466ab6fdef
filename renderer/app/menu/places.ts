/*
 * Builds the sidebar's groups and translates group and section ids, including those of the former
 * menu, into today's places. The lookups by id all go through resolvePlacement, so callers may
 * pass old or new ids alike. An unknown section is dropped there, while an unknown group surfaces
 * only in navGroup, which throws.
 */
import {
  ChartColumn,
  ClipboardCheck,
  Database,
  FileText,
  Handshake,
  Landmark,
  LayoutDashboard,
  type LucideIcon,
  Scale,
  Settings,
  Sprout,
  Wallet,
} from 'lucide-react';
import {
  DEFAULT_CLOSED_MENU_GROUPS,
  MENU_GROUPS,
  type MenuGroupId,
  type MenuSectionDefinition,
} from '#shared/yonetim/interface/menu.ts';
import type { ModuleDefinition, RouteDefinition } from '../routes/definitions.ts';

/** The overview: its screen stands alone at the top, without a heading. */
export const TOP_LEVEL_GROUP_ID: MenuGroupId = 'genel-bakis';

export interface NavGroupDefinition {
  id: MenuGroupId;
  title: string;
  icon: LucideIcon;
  topLevel: boolean;
  defaultClosed: boolean;
  sections?: readonly MenuSectionDefinition[];
}

/**
 * The Record type demands an icon for every group id, so a new group doesn't compile without one.
 */
const ICONS: Readonly<Record<MenuGroupId, LucideIcon>> = {
  'genel-bakis': LayoutDashboard,
  veri: Database,
  analiz: ChartColumn,
  'risk-uyum': ClipboardCheck,
  mevzuat: Scale,
  nakit: Wallet,
  banka: Landmark,
  musteri: Handshake,
  tesvik: Sprout,
  rapor: FileText,
  yonetim: Settings,
};

/** The sidebar's groups in their order. */
export const NAV_GROUPS: readonly NavGroupDefinition[] = MENU_GROUPS.map((group) => ({
  ...group,
  icon: ICONS[group.id],
  topLevel: group.id === TOP_LEVEL_GROUP_ID,
  defaultClosed: DEFAULT_CLOSED_MENU_GROUPS.includes(group.id),
}));

/** The place of a screen in the menu. */
export interface MenuPosition {
  group: string;
  section?: string;
}

/** Groups of the former menu that definitions may still name. */
export const LEGACY_GROUP_IDS = ['veriler', 'analizler', 'uyum', 'hesaplayicilar', 'yardim'] as const;

type LegacyGroupId = (typeof LEGACY_GROUP_IDS)[number];

const calculators = { group: 'mevzuat', section: 'hesaplayicilar' };
const checks = { group: 'risk-uyum', section: 'kontroller' };

/**
 * The outer place serves when no section is given or the section isn't listed. So 'uyum' with
 * 'vergi' gives mevzuat / hesaplayicilar, while 'uyum' alone gives risk-uyum / kontroller.
 */
export const LEGACY_PLACEMENT: Readonly<
  Record<LegacyGroupId, MenuPosition & { sections?: Readonly<Record<string, MenuPosition>> }>
> = {
  veriler: { group: 'veri' },
  analizler: {
    group: 'analiz',
    sections: {
      'mali-tablo': { group: 'analiz', section: 'mali-tablolar' },
      oran: { group: 'analiz', section: 'oranlar' },
      risk: checks,
      'grup-plan': { group: 'analiz', section: 'grup' },
      karar: calculators,
    },
  },
  uyum: {
    ...checks,
    sections: {
      uyum: checks,
      denetim: { group: 'risk-uyum', section: 'denetim-riski' },
      vergi: calculators,
      tasdik: { group: 'risk-uyum', section: 'beyanname' },
      bordro: { group: 'risk-uyum', section: 'bordro-sgk' },
    },
  },
  hesaplayicilar: calculators,
  yardim: { group: 'yonetim', section: 'yardim' },
};

const isLegacy = (id: string): id is LegacyGroupId => (LEGACY_GROUP_IDS as readonly string[]).includes(id);

const sectionOf = (groupId: string, sectionId: string | undefined) =>
  NAV_GROUPS.find(({ id }) => id === groupId)?.sections?.find(({ id }) => id === sectionId);

/** Today's place of a group and section, which may be those of the former menu. */
export function resolvePlacement(groupId: string, sectionId?: string): MenuPosition {
  // A place from the table is returned without being checked against NAV_GROUPS, so the table
  // itself must name present groups and sections.
  if (isLegacy(groupId)) {
    const { sections, ...place } = LEGACY_PLACEMENT[groupId];
    return (sectionId && sections?.[sectionId]) || place;
  }
  // A section that the group doesn't have is left out, which puts the screen directly under the
  // group. The group id passes through unchecked.
  return sectionOf(groupId, sectionId) ? { group: groupId, section: sectionId } : { group: groupId };
}

export function navGroup(id: string): NavGroupDefinition {
  const { group } = resolvePlacement(id);
  const found = NAV_GROUPS.find((candidate) => candidate.id === group);
  if (!found) throw new Error(`Tanımsız kenar çubuğu grubu: ${id}`);
  return found;
}

/**
 * Gives null when no section is asked for, even if the former group leads to one: 'yardim' alone
 * resolves to a section but has no section title here.
 */
export function navSectionTitle(groupId: string, sectionId?: string): string | null {
  const { group, section } = resolvePlacement(groupId, sectionId);
  return (sectionId && sectionOf(group, section)?.title) || null;
}

/**
 * The route's own group wins over its module's; with neither, the screen goes to the top-level
 * group.
 */
export const routePlacement = (
  module: Pick<ModuleDefinition, 'group'>,
  route: Pick<RouteDefinition, 'group' | 'section'>,
): MenuPosition => resolvePlacement(route.group ?? module.group ?? TOP_LEVEL_GROUP_ID, route.section);

const folded = (title: string) =>
  title
    .toLocaleLowerCase('tr')
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** Whether two titles name the same thing, so that one of them needn't be repeated. */
export const sameMenuName = (a: string, b: string) => folded(a) === folded(b);
