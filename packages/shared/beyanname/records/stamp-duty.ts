import { defined } from '../../money/defined.ts';
import type { DeclarationKind } from '../kinds.ts';

/** The legal values of the fixed stamp duty that a return bears, whatever tax it asks for (DVK table 1, IV/2). */
export const RETURN_DUTY_CODES = defined(
  {
    kdv1: 'DAMGA_KDV_BEYANNAME',
    kdv2: 'DAMGA_KDV_BEYANNAME',
    muhtasar: 'DAMGA_MUHSGK',
    gecici: 'DAMGA_DIGER_BEYANNAME',
    kurumlar: 'DAMGA_KV_BEYANNAME',
    gelir: 'DAMGA_GV_BEYANNAME',
    diger: 'DAMGA_DIGER_BEYANNAME',
  },
  'DVK (1) sayılı tablo IV/2',
  '2024-01-01',
);

/** Of the wages that a withholding return tells of (DVK table 1, IV/1-b). */
export const WAGE_DUTY_CODE = 'DAMGA_UCRET';

/** How many times the withheld tax the wages are at most, where a return doesn't tell them. */
export const MOST_WAGES_FOR_TAX = defined(
  10,
  'Ücretten prim ve indirimlerden sonra en az %15 oranıyla vergi kesilir (GVK md. 63 ve 103)',
  '2024-01-01',
);

/** With these, statements are handed in that are taxed as papers of their own (DVK table 1, III/2-b). */
export const STATEMENT_DUTY_CODES: readonly string[] = ['DAMGA_BILANCO', 'DAMGA_GELIR_TABLOSU'];
export const hasStatements = (kind: DeclarationKind, otherTax: string | null): boolean =>
  kind === 'gecici' || kind === 'kurumlar' || otherTax === 'gelir';

/** The code of a return's duty; none for statements of purchases and sales and for the return of stamp duty itself. */
export function returnDutyCode(kind: DeclarationKind, otherTax: string | null): string | null {
  if (kind === 'ba' || kind === 'bs' || otherTax === 'damga') return null;
  return RETURN_DUTY_CODES.value[otherTax === 'gelir' ? 'gelir' : kind];
}

export const SLIP_DUTY_CODES: readonly string[] = [
  ...Object.values(RETURN_DUTY_CODES.value),
  ...STATEMENT_DUTY_CODES,
  WAGE_DUTY_CODE,
];
