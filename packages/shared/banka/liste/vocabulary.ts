/*
 * Holds the fixed vocabulary of the list import: which kinds of list there are, what state a line
 * is in, what a limit line does to its record, and which fields columns can be mapped to. The
 * kind, status and action types are derived from their constant tuples, and the label records are
 * keyed by those types, so a value added without a label fails to compile. The limit amounts are
 * listed once and feed the mapping fields of the limit kind as well.
 */
import { DBS_PRODUCT_TYPE } from '../kredi/product-types.ts';

export const IMPORT_KINDS = ['limit', 'dbs', 'akreditif', 'plan'] as const;
export type ImportKind = (typeof IMPORT_KINDS)[number];

export const IMPORT_KIND_LABELS: Readonly<Record<ImportKind, string>> = {
  limit: 'Limit listesi',
  dbs: 'DBS listesi',
  akreditif: 'Akreditif listesi',
  plan: 'Ödeme planı',
};

export const IMPORT_LINE_STATUSES = [
  'yeni',
  'duzeltilecek',
  'daha_once_yuklenmis',
  'hata',
  'cikarildi',
] as const;
export type ImportLineStatus = (typeof IMPORT_LINE_STATUSES)[number];

export const IMPORT_LINE_STATUS_LABELS: Readonly<Record<ImportLineStatus, string>> = {
  yeni: 'Yeni',
  duzeltilecek: 'Düzeltilecek',
  daha_once_yuklenmis: 'Daha önce yüklenmiş',
  hata: 'Hatalı',
  cikarildi: 'Çıkarıldı',
};

/** "older": a newer report has given the record other amounts, which stay. */
export const LIMIT_ACTIONS = ['new', 'update', 'same', 'older'] as const;
export type LimitAction = (typeof LIMIT_ACTIONS)[number];

export const LIMIT_ACTION_LABELS: Readonly<Record<LimitAction, string>> = {
  new: 'Yeni',
  update: 'Güncellenecek',
  same: 'Aynı',
  older: 'Kayıt daha yeni',
};

/**
 * "as const" keeps the keys literal, so LimitField is a union of these eight names and not plain
 * string. The mapping fields show them in this order, after bank, company and currency.
 */
export const LIMIT_FIELDS = [
  { key: 'groupLimit', label: 'Grup limit' },
  { key: 'groupRisk', label: 'Grup risk' },
  { key: 'totalLimit', label: 'Toplam limit' },
  { key: 'totalRisk', label: 'Toplam risk' },
  { key: 'cashLimit', label: 'Nakit limit' },
  { key: 'cashRisk', label: 'Nakit risk' },
  { key: 'noncashLimit', label: 'Gayrinakdi limit' },
  { key: 'noncashRisk', label: 'Gayrinakdi risk' },
] as const;
export type LimitField = (typeof LIMIT_FIELDS)[number]['key'];

/** An invoice that the bank has paid for want of cover has become a cash credit. */
export const DBS_PRODUCT_CHOICES = [DBS_PRODUCT_TYPE.value, 'Spot kredi', 'Rotatif kredi'] as const;

/**
 * The inferred return type widens "required" to boolean, which is why ReturnType<typeof needed>
 * below also fits what "optional" returns.
 */
const needed = (key: string, label: string) => ({ key, label, required: true });
const optional = (key: string, label: string) => ({ key, label, required: false });

/** The fields to which a user maps columns; a DBS list's are found without him. */
export const IMPORT_FIELDS: Readonly<Record<ImportKind, readonly ReturnType<typeof needed>[]>> = {
  limit: [
    needed('bank', 'Banka adı'),
    optional('company', 'Şirket'),
    optional('currency', 'Para birimi'),
    ...LIMIT_FIELDS.map(({ key, label }) => optional(key, label)),
  ],
  dbs: [],
  akreditif: [
    needed('due', 'Vade'),
    needed('amount', 'Tutar'),
    optional('bank', 'Banka'),
    optional('currency', 'Döviz'),
    optional('reference', 'Referans'),
    optional('direction', 'Akreditif türü'),
  ],
  plan: [
    needed('date', 'Vade'),
    needed('amount', 'Taksit tutarı'),
    optional('number', 'Taksit no'),
    optional('paid', 'Ödendi bilgisi'),
  ],
};
