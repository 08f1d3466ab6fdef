/*
 * Derives the published balance sheet layout from the chart of accounts instead of listing it
 * again. Sections follow SECTION_ORDER, and each gathers its groups from THP_GROUPS. A group added
 * to the chart therefore shows up here by itself, and shifts the letters of those after it.
 */
import { THP_GROUPS } from '../chart/groups.ts';
import { isAssetSection, SECTION_LABELS, SECTION_ORDER, type Section } from '../chart/sections.ts';
import { template } from './basis.ts';

export interface BalanceTemplateGroup {
  letter: string;
  groupCode: string;
  label: string;
}

export interface BalanceTemplateSection {
  side: 'aktif' | 'pasif';
  roman: string;
  label: string;
  section: Section;
  groups: readonly BalanceTemplateGroup[];
}

const ROMAN: Readonly<Record<Section, string>> = {
  DONEN: 'I',
  DURAN: 'II',
  KVYK: 'III',
  UVYK: 'IV',
  OZKAYNAK: 'V',
};

/**
 * Index 0 gives "A" and index 2 gives "C". Letters end at index 25.
 */
const letterAt = (index: number) => String.fromCharCode('A'.charCodeAt(0) + index);

/**
 * The index is taken after the filter, so lettering starts again at "A" in each section.
 */
export const TEKDUZEN_BALANCE_TEMPLATE = template<BalanceTemplateSection>(
  SECTION_ORDER.map((section) => ({
    side: isAssetSection(section) ? 'aktif' : 'pasif',
    roman: ROMAN[section],
    label: SECTION_LABELS[section],
    section,
    groups: THP_GROUPS.filter((group) => group.section === section).map(({ code, name }, index) => ({
      letter: letterAt(index),
      groupCode: code,
      label: name,
    })),
  })),
  'balance',
);

export const TEKDUZEN_TOTAL_LABELS = {
  aktif: 'Aktif (Varlıklar) Toplamı',
  pasif: 'Pasif (Kaynaklar) Toplamı',
} as const;

/** The row of a period result that comes from open income and expense accounts. */
export const SYNTHETIC_PNL_ROW_LABEL =
  'Mizandaki açık gelir ve gider hesaplarından türetilen dönem sonucu (tahmini)';
