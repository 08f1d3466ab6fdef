import { ADMIN_ROLES, type Role } from './roles.ts';

/** The areas of the program that are switched on or off for each user. */
export const MODULE_IDS = [
  'nakit',
  'banka',
  'analiz',
  'uyum',
  'karar',
  'musteri',
  'tesvik',
  'rapor',
  'yonetim',
] as const;

export type ModuleId = (typeof MODULE_IDS)[number];

/** Each is called as its heading in the menu, or leads there. */
export const MODULE_LABELS: Readonly<Record<ModuleId, string>> = {
  nakit: 'Nakit ve ödemeler',
  banka: 'Banka',
  analiz: 'Analiz',
  uyum: 'Vergi ve Uyum',
  karar: 'Karar ve Yatırım',
  musteri: 'Müşteri ve İstihbarat',
  tesvik: 'Teşvik ve Destek',
  rapor: 'Raporlar',
  yonetim: 'Yönetim',
};

/** Off for everyone until switched on for a user: only some companies apply for incentives and supports. */
export const OPTIONAL_MODULES: readonly ModuleId[] = ['tesvik'];

/** Whether a module is on for a user of the role who has no switch of his own for it. */
export function defaultModuleEnabled(moduleId: ModuleId, role: Role): boolean {
  if (OPTIONAL_MODULES.includes(moduleId)) return false;
  return moduleId !== 'yonetim' || ADMIN_ROLES.includes(role);
}
