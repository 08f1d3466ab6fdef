import { extractMainAccountCode } from './accounts/account-code.ts';
import { findGroup } from './tablolar/chart/groups.ts';
import { SECTION_LABELS, SECTION_ORDER, sectionForClass } from './tablolar/chart/sections.ts';

/** The sections of the balance sheet and what stands outside it. */
export const ACCOUNT_SECTIONS = [...SECTION_ORDER, 'GELIR_TABLOSU', 'MALIYET', 'NAZIM', 'DIGER'] as const;

/** The place of an account in the uniform chart of accounts. */
export interface AccountSection {
  /** None for a code that doesn't begin with a main account. */
  groupCode: string | null;
  groupName: string;
  section: (typeof ACCOUNT_SECTIONS)[number];
  sectionLabel: string;
}

type Place = Pick<AccountSection, 'section' | 'sectionLabel'>;

const OUTSIDE_BALANCE: Readonly<Record<string, Place>> = {
  '6': { section: 'GELIR_TABLOSU', sectionLabel: 'Gelir tablosu hesapları' },
  '7': { section: 'MALIYET', sectionLabel: 'Maliyet hesapları' },
  '9': { section: 'NAZIM', sectionLabel: 'Nazım hesaplar' },
  '0': { section: 'NAZIM', sectionLabel: 'Nazım hesaplar' },
};
const FREE_ACCOUNTS: Place = { section: 'DIGER', sectionLabel: 'Serbest hesaplar' };

export function accountSection(accountCode: string): AccountSection {
  const main = extractMainAccountCode(accountCode);
  if (!main)
    return {
      groupCode: null,
      groupName: 'Tanınmayan hesap kodu',
      section: 'DIGER',
      sectionLabel: 'Diğer',
    };
  const groupCode = main.slice(0, 2);
  const groupName = findGroup(groupCode)?.name ?? `${groupCode} grubu`;
  const classDigit = main.charAt(0);
  const section = sectionForClass(classDigit);
  const place = section
    ? { section, sectionLabel: SECTION_LABELS[section] }
    : (OUTSIDE_BALANCE[classDigit] ?? FREE_ACCOUNTS);
  return { groupCode, groupName, ...place };
}
