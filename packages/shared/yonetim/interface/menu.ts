// The sidebar's places as both processes know them. The window adds icons and screens.

export interface MenuSectionDefinition {
  id: string;
  title: string;
}

interface MenuGroup {
  id: string;
  title: string;
  sections?: readonly MenuSectionDefinition[];
}

/** Every heading of the sidebar with its sections, in the order in which they stand. */
export const MENU_GROUPS = [
  { id: 'genel-bakis', title: 'Genel Bakış' },
  { id: 'veri', title: 'Veri', sections: [{ id: 'belgeler', title: 'Belgeler' }] },
  {
    id: 'analiz',
    title: 'Analiz',
    sections: [
      { id: 'mali-tablolar', title: 'Mali tablolar' },
      { id: 'defter', title: 'Defter' },
      { id: 'oranlar', title: 'Oranlar' },
      { id: 'grup', title: 'Grup' },
      { id: 'tahmin-plan', title: 'Tahmin ve plan' },
    ],
  },
  {
    id: 'risk-uyum',
    title: 'Risk ve Uyum',
    sections: [
      { id: 'risk-masasi', title: 'Risk masası' },
      { id: 'denetim-riski', title: 'Denetim riski' },
      { id: 'kontroller', title: 'Kontroller' },
      { id: 'beyanname', title: 'Beyanname ve tasdik' },
      { id: 'bordro-sgk', title: 'Bordro ve SGK' },
      { id: 'rehberler', title: 'Rehberler' },
    ],
  },
  {
    id: 'mevzuat',
    title: 'Mevzuat',
    sections: [
      { id: 'takip', title: 'Mevzuat takibi' },
      { id: 'hesaplayicilar', title: 'Hesaplayıcılar' },
      { id: 'takvim', title: 'Takvim' },
      { id: 'ofis', title: 'Ofis' },
    ],
  },
  { id: 'nakit', title: 'Nakit ve ödemeler' },
  { id: 'banka', title: 'Banka' },
  { id: 'musteri', title: 'Müşteri' },
  {
    id: 'tesvik',
    title: 'Teşvik ve Destek',
    sections: [
      { id: 'yatirim', title: 'Yatırım teşviki' },
      { id: 'destek', title: 'Destek programları' },
      { id: 'arge', title: 'Ar-Ge ve teknokent' },
      { id: 'istisna', title: 'İstisna ve ihracat' },
      { id: 'kurulus', title: 'Kuruluş' },
    ],
  },
  { id: 'rapor', title: 'Raporlar' },
  {
    id: 'yonetim',
    title: 'Yönetim',
    sections: [
      { id: 'tanimlar', title: 'Tanımlar' },
      { id: 'menu', title: 'Modüller ve menü' },
      { id: 'kayitlar', title: 'Yedek ve kayıtlar' },
      { id: 'yardim', title: 'Yardım' },
    ],
  },
] as const satisfies readonly MenuGroup[];

export type MenuGroupId = (typeof MENU_GROUPS)[number]['id'];

export const MENU_GROUP_IDS = MENU_GROUPS.map(({ id }) => id);

export const MENU_SECTION_IDS: Readonly<Record<string, readonly string[]>> = Object.fromEntries(
  MENU_GROUPS.map((group: MenuGroup) => [group.id, (group.sections ?? []).map(({ id }) => id)]),
);

/** Closed in a new installation until someone opens them: few companies hold an incentive certificate. */
export const DEFAULT_CLOSED_MENU_GROUPS: readonly MenuGroupId[] = ['tesvik'];

/** Without these nobody would reach the opening screen or the program's administration. */
export const LOCKED_MENU_GROUPS: readonly MenuGroupId[] = ['genel-bakis', 'yonetim'];

/** The key under which a closed section is stored: section ids may repeat between groups. */
export const menuSectionKey = (groupId: string, sectionId: string) => `${groupId}/${sectionId}`;

/** The section of the screen on which closed places are opened again. */
export const LOCKED_MENU_SECTIONS: readonly string[] = [menuSectionKey('yonetim', 'menu')];

/** What the user should know before a section disappears from everyone's menu. */
export const WARNED_MENU_SECTIONS: Readonly<Record<string, string>> = {
  [menuSectionKey('risk-uyum', 'risk-masasi')]:
    'Bulgular üretilmeye devam eder ama hiçbir kullanıcı onları menüden göremez; süresi olan işler gözden kaçabilir.',
  [menuSectionKey('yonetim', 'kayitlar')]:
    'Yedekleme ve denetim izi ekranları bütün kullanıcıların menüsünden kalkar; otomatik yedekler alınmaya devam eder.',
  [menuSectionKey('yonetim', 'yardim')]:
    'Kullanım kitapçığı bütün kullanıcıların menüsünden kalkar; F1 ile de açılmaz.',
};

/** The menu changed in another session while it was being edited. */
export const MENU_CAKISMA_MESAJI = 'Menü ayarı başka bir kullanıcı tarafından değiştirildi; sayfa yenilendi.';

/** What an installation has chosen against the defaults. */
export interface MenuOverrides {
  groups: Readonly<Record<string, boolean>>;
  sections: Readonly<Record<string, boolean>>;
}

const isPlainObject = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const booleansOf = (value: unknown): Record<string, boolean> =>
  Object.fromEntries(
    Object.entries(isPlainObject(value) ? value : {}).filter(
      (entry): entry is [string, boolean] => typeof entry[1] === 'boolean',
    ),
  );

/** Reads the stored choices; whatever has another form counts as not chosen. */
export function parseMenuOverrides(value: unknown): MenuOverrides {
  const { groups, sections } = isPlainObject(value) ? value : {};
  return { groups: booleansOf(groups), sections: booleansOf(sections) };
}

export const menuGroupDefault = (groupId: string) =>
  !(DEFAULT_CLOSED_MENU_GROUPS as readonly string[]).includes(groupId);

export const isMenuGroupEnabled = (overrides: MenuOverrides, groupId: string) =>
  overrides.groups[groupId] ?? menuGroupDefault(groupId);

export const isMenuSectionEnabled = (overrides: MenuOverrides, groupId: string, sectionId: string) =>
  isMenuGroupEnabled(overrides, groupId) && overrides.sections[menuSectionKey(groupId, sectionId)] !== false;

/** An older installation had this heading open until an update closed it by default. */
export const showsWasOpenBadge = (overrides: MenuOverrides, groupId: string, upgraded: boolean) =>
  upgraded && !menuGroupDefault(groupId) && overrides.groups[groupId] === undefined;

/** How the sidebar behaves: how much of it stands open at a time. */
export const SIDEBAR_MODES = ['tek', 'sade', 'serbest'] as const;

export type SidebarMode = (typeof SIDEBAR_MODES)[number];

export const SIDEBAR_MODE_LABELS: Readonly<Record<SidebarMode, string>> = {
  tek: 'Tek başlık açık kalsın',
  sade: 'Tek başlık ve tek sekme açık kalsın',
  serbest: 'Açtığım başlıklar açık kalsın',
};

export const DEFAULT_SIDEBAR_MODE: SidebarMode = 'tek';

export function isSidebarMode(value: unknown): value is SidebarMode {
  return (SIDEBAR_MODES as readonly unknown[]).includes(value);
}

/** Which sections a user wants to see in the sidebar. */
export const MENU_PRESETS = ['tam', 'muhasebe', 'finans'] as const;

export type MenuPreset = (typeof MENU_PRESETS)[number];

export const MENU_PRESET_LABELS: Readonly<Record<MenuPreset, string>> = {
  tam: 'Tam menü',
  muhasebe: 'Muhasebe ve vergi',
  finans: 'Finans ve analiz',
};

export const MENU_PRESET_DESCRIPTIONS: Readonly<Record<MenuPreset, string>> = {
  tam: 'Açık başlıkların bütün sekmeleri görünür.',
  muhasebe: 'Mali tablolar, kontroller, beyanname, bordro ve hesaplayıcılar öne çıkar.',
  finans: 'Mali tablolar, oranlar, grup ve plan ile risk masası öne çıkar.',
};

export const DEFAULT_MENU_PRESET: MenuPreset = 'tam';

export function isMenuPreset(value: unknown): value is MenuPreset {
  return (MENU_PRESETS as readonly unknown[]).includes(value);
}

/** The sections that a preset leaves out. */
const HIDDEN_BY_PRESET: Readonly<Record<MenuPreset, readonly string[]>> = {
  tam: [],
  muhasebe: [
    menuSectionKey('analiz', 'oranlar'),
    menuSectionKey('analiz', 'grup'),
    menuSectionKey('analiz', 'tahmin-plan'),
  ],
  finans: [
    menuSectionKey('risk-uyum', 'kontroller'),
    menuSectionKey('risk-uyum', 'beyanname'),
    menuSectionKey('risk-uyum', 'bordro-sgk'),
    menuSectionKey('mevzuat', 'takip'),
  ],
};

export const presetShowsSection = (preset: MenuPreset, groupId: string, sectionId: string) =>
  !HIDDEN_BY_PRESET[preset].includes(menuSectionKey(groupId, sectionId));
