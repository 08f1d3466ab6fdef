/*
 * Lays out an income statement as one ordered list of rows and hands it to template under the name
 * 'income'. The tuples in ROWS are the single source: the type of the item codes is read off them,
 * and whether a row is a deduction is worked out from its label.
 */
import { isDeduction } from '../chart/normal-side.ts';
import { template } from './basis.ts';

/** A group of accounts, a subtotal, or the final total. */
export type IncomeRowKind = 'grup' | 'aratoplam' | 'toplam';

/**
 * The letter can't serve as a key, since five rows leave it blank, nor does it mark a group, since
 * the subtotal C has one; the item code tells rows apart and the kind tells what they are.
 */
const ROWS = [
  ['A', 'Brüt Satışlar', 'grup', 'GT.BRUT_SATIS'],
  ['B', 'Satış İndirimleri (-)', 'grup', 'GT.SATIS_IND'],
  ['C', 'Net Satışlar', 'aratoplam', 'GT.NET_SATIS'],
  ['D', 'Satışların Maliyeti (-)', 'grup', 'GT.SMM'],
  ['', 'Brüt Satış Kârı veya Zararı', 'aratoplam', 'GT.BRUT_KAR'],
  ['E', 'Faaliyet Giderleri (-)', 'grup', 'GT.FAAL_GID'],
  ['', 'Faaliyet Kârı veya Zararı', 'aratoplam', 'GT.FAAL_KAR'],
  ['F', 'Diğer Faaliyetlerden Olağan Gelir ve Kârlar', 'grup', 'GT.DIGER_GELIR'],
  ['G', 'Diğer Faaliyetlerden Olağan Gider ve Zararlar (-)', 'grup', 'GT.DIGER_GIDER'],
  ['H', 'Finansman Giderleri (-)', 'grup', 'GT.FIN_GIDER'],
  ['', 'Olağan Kâr veya Zarar', 'aratoplam', 'GT.OLAGAN_KAR'],
  ['I', 'Olağandışı Gelir ve Kârlar', 'grup', 'GT.OD_GELIR'],
  ['J', 'Olağandışı Gider ve Zararlar (-)', 'grup', 'GT.OD_GIDER'],
  ['', 'Dönem Kârı veya Zararı', 'aratoplam', 'GT.DONEM_KARI'],
  ['K', 'Dönem Kârı Vergi ve Diğer Yasal Yükümlülük Karşılıkları (-)', 'grup', 'GT.VERGI'],
  ['', 'Dönem Net Kârı veya Zararı', 'toplam', 'GT.NET_KAR'],
] as const;

/**
 * Relies on the item code being fourth in each tuple and on "as const", without which this would
 * be plain string.
 */
export type IncomeItemCode = (typeof ROWS)[number][3];

export interface IncomeTemplateRow {
  /** The letter of the published form; subtotals have none. */
  code: string;
  label: string;
  kind: IncomeRowKind;
  itemCode: IncomeItemCode;
  /** Shown with "(-)": its amount lowers the result. */
  deduction: boolean;
}

export const TEKDUZEN_INCOME_TEMPLATE = template<IncomeTemplateRow>(
  ROWS.map(([code, label, kind, itemCode]) => ({
    code,
    label,
    kind,
    itemCode,
    deduction: isDeduction(label),
  })),
  'income',
);
