/**
 * Holds the codes and labels for the thin capitalisation test: how a lender is related, whether
 * its debt caused an expense, how the test ended and which equity was used. Each union type or
 * label record derives from its code list, so a code without a label doesn't compile.
 */
export const RELATED_PARTY_RELATIONS = ['ortak', 'iliskili_kisi', 'iliskili_banka'] as const;
export type RelatedPartyRelation = (typeof RELATED_PARTY_RELATIONS)[number];

export const RELATED_PARTY_RELATION_LABELS: Readonly<Record<RelatedPartyRelation, string>> = {
  ortak: 'Ortak',
  iliskili_kisi: 'Ortakla ilişkili kişi',
  iliskili_banka: 'İlişkili banka veya kredi kurumu',
};

/**
 * The override must follow the spread; placed before it, the general bank label would win and the
 * remark that half is counted would be lost.
 */
export const THIN_CAP_RELATION_LABELS: Readonly<Record<RelatedPartyRelation, string>> = {
  ...RELATED_PARTY_RELATION_LABELS,
  iliskili_banka: 'İlişkili banka (yarısı sayılır)',
};

/** Whether interest or an exchange loss was expensed for the debt. */
export const RELATED_PARTY_EXPENSE_EFFECTS = ['bilinmiyor', 'var', 'yok'] as const;
export type ExpenseEffect = (typeof RELATED_PARTY_EXPENSE_EFFECTS)[number];

export const RELATED_PARTY_EXPENSE_EFFECT_LABELS: Readonly<Record<ExpenseEffect, string>> = {
  bilinmiyor: 'Bilinmiyor',
  var: 'Faiz veya kur farkı gideri var',
  yok: 'Faiz ve kur farkı gideri yok',
};

/**
 * The three KAPSAMDA codes mirror the expense effects yok, var and bilinmiyor.
 */
export const THIN_CAP_OUTCOMES = [
  'BORC_YOK',
  'KAPSAM_DISI',
  'KAPSAMDA_GIDER_ETKISI_YOK',
  'KAPSAMDA_GIDER_ETKISI',
  'KAPSAMDA_ETKI_BILINMIYOR',
  'HESAPLANAMADI',
] as const;
export type ThinCapOutcome = (typeof THIN_CAP_OUTCOMES)[number];

export const THIN_CAP_EQUITY_BASES = ['donem_basi', 'beyanname', 'donem_sonu_tahmini'] as const;

export const THIN_CAP_EQUITY_BASIS_LABELS: Readonly<Record<(typeof THIN_CAP_EQUITY_BASES)[number], string>> =
  {
    donem_basi: 'Dönem başı özkaynak (açılış bilançosu)',
    beyanname: 'Beyannamedeki öz sermaye',
    donem_sonu_tahmini: 'Dönem sonu özkaynak (tahmini)',
  };
