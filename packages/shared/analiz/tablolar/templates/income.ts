/*
 * Lays out the published income statement from gross sales down to the net result. Each row is
 * written as its printed caption, from which the letter, the label and the deduction mark are
 * read. Groups of accounts alternate with the subtotals they lead to, so the order of the rows is
 * part of their meaning.
 */
import { isDeduction } from '../chart/normal-side.ts';
import { template } from './basis.ts';

export type IncomeGroupCode =
  | 'GT.BRUT_SATIS'
  | 'GT.SATIS_IND'
  | 'GT.SMM'
  | 'GT.FAAL_GID'
  | 'GT.DIGER_GELIR'
  | 'GT.DIGER_GIDER'
  | 'GT.FIN_GIDER'
  | 'GT.OD_GELIR'
  | 'GT.OD_GIDER'
  | 'GT.VERGI';

export type IncomeTotalCode =
  'GT.NET_SATIS' | 'GT.BRUT_KAR' | 'GT.FAAL_KAR' | 'GT.OLAGAN_KAR' | 'GT.DONEM_KARI' | 'GT.NET_KAR';

/**
 * Groups and totals are separate unions so that a row of kind "grup" can't take the code of a
 * subtotal, or the reverse.
 */
export type IncomeItemCode = IncomeGroupCode | IncomeTotalCode;

interface Caption {
  /** The letter of the published form; subtotals but one have none. */
  code: string;
  label: string;
  /** Shown with "(-)": its amount lowers the result. */
  deduction: boolean;
}

/** A group of accounts, a subtotal, or the final total. */
export type IncomeTemplateRow = Caption &
  ({ kind: 'grup'; itemCode: IncomeGroupCode } | { kind: 'aratoplam' | 'toplam'; itemCode: IncomeTotalCode });

const captionOf = (text: string): Caption => {
  // "D. Satışların Maliyeti (-)" gives code "D" and the rest as label. "Brüt Satış Kârı veya
  // Zararı" has no letter and point, so the match is null, code becomes empty and the whole text
  // is the label.
  const [, code = '', label = text] = /^([A-K])\. (.+)$/.exec(text) ?? [];
  // The label still holds its "(-)" when it is tested.
  return { code, label, deduction: isDeduction(label) };
};

const group = (itemCode: IncomeGroupCode, caption: string): IncomeTemplateRow => ({
  ...captionOf(caption),
  kind: 'grup',
  itemCode,
});

const subtotal = (itemCode: IncomeTotalCode, caption: string): IncomeTemplateRow => ({
  ...captionOf(caption),
  kind: 'aratoplam',
  itemCode,
});

export const TEKDUZEN_INCOME_TEMPLATE = template<IncomeTemplateRow>(
  [
    group('GT.BRUT_SATIS', 'A. Brüt Satışlar'),
    group('GT.SATIS_IND', 'B. Satış İndirimleri (-)'),
    subtotal('GT.NET_SATIS', 'C. Net Satışlar'),
    group('GT.SMM', 'D. Satışların Maliyeti (-)'),
    subtotal('GT.BRUT_KAR', 'Brüt Satış Kârı veya Zararı'),
    group('GT.FAAL_GID', 'E. Faaliyet Giderleri (-)'),
    subtotal('GT.FAAL_KAR', 'Faaliyet Kârı veya Zararı'),
    group('GT.DIGER_GELIR', 'F. Diğer Faaliyetlerden Olağan Gelir ve Kârlar'),
    group('GT.DIGER_GIDER', 'G. Diğer Faaliyetlerden Olağan Gider ve Zararlar (-)'),
    group('GT.FIN_GIDER', 'H. Finansman Giderleri (-)'),
    subtotal('GT.OLAGAN_KAR', 'Olağan Kâr veya Zarar'),
    group('GT.OD_GELIR', 'I. Olağandışı Gelir ve Kârlar'),
    group('GT.OD_GIDER', 'J. Olağandışı Gider ve Zararlar (-)'),
    subtotal('GT.DONEM_KARI', 'Dönem Kârı veya Zararı'),
    group('GT.VERGI', 'K. Dönem Kârı Vergi ve Diğer Yasal Yükümlülük Karşılıkları (-)'),
    { ...captionOf('Dönem Net Kârı veya Zararı'), kind: 'toplam', itemCode: 'GT.NET_KAR' },
  ],
  'income',
);
