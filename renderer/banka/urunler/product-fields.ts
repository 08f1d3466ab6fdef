/*
 * Describes the form for a bank product as a list of fields: identity, amounts and dates,
 * interest, and commission. It is plain data apart from the two visibility rules, which make the
 * commission dates depend on the chosen commission period.
 */
import { labelOptions } from '#kit/form/label-options.ts';
import { PRODUCT_TYPE_NAMES } from '#shared/banka/kredi/product-types.ts';
import {
  COMMISSION_PERIOD_LABELS,
  DAY_BASES,
  INSTALLMENT_FREQUENCY_LABELS,
  PRINCIPAL_METHOD_LABELS,
  RATE_PERIOD_LABELS,
  RISK_TYPE_LABELS,
} from '#shared/banka/kredi/terms.ts';
import { BANK_FIELD, type BankField, CURRENCY_FIELD, NOTE_FIELD } from '../form/values.ts';
import { plainOptions } from '../frame/lookups.ts';

/**
 * Only these two labels are picked, so the form offers no other key that RISK_TYPE_LABELS may
 * hold.
 */
const { nakit, gayrinakdi } = RISK_TYPE_LABELS;

/**
 * A section title sits on the first field of its group only, for example "Faiz" on interestRate,
 * so a field added to a group belongs after that one. The instalment frequency is required but
 * starts at "yok", which lets a product without instalments be saved without touching it.
 */
export const PRODUCT_FIELDS: readonly BankField[] = [
  BANK_FIELD,
  {
    key: 'productType',
    label: 'Ürün türü',
    kind: 'select',
    required: true,
    options: plainOptions(PRODUCT_TYPE_NAMES),
  },
  { key: 'contractNo', label: 'Sözleşme no', kind: 'text', maxLength: 80 },
  {
    key: 'cashNoncash',
    label: 'Nakit / gayrinakdi',
    kind: 'select',
    options: labelOptions({ nakit, gayrinakdi }),
    emptyLabel: 'Ürün türüne göre',
  },
  CURRENCY_FIELD,
  { key: 'counterparty', label: 'Muhatap / karşı taraf', kind: 'text', maxLength: 200 },

  { key: 'usedAmountMinor', label: 'Kullanılan tutar', kind: 'money', section: 'Tutar ve vade' },
  { key: 'usedDate', label: 'Kullanım tarihi', kind: 'date' },
  {
    key: 'currentRiskMinor',
    label: 'Güncel risk',
    kind: 'money',
    hint: 'Kalan anapara. Boşsa kullanılan tutar esas alınır.',
  },
  {
    key: 'riskDate',
    label: 'Risk tarihi',
    kind: 'date',
    hint: 'Bu tarihten önceki ödemeler riski yeniden düşürmez.',
  },
  {
    key: 'maturityDate',
    label: 'Vade',
    kind: 'date',
    hint: 'Taksit planı varsa son taksitin vadesidir.',
  },
  {
    key: 'followupDate',
    label: 'Takip tarihi',
    kind: 'date',
    hint: 'Hatırlatmayı erteler; vadeyi değiştirmez.',
  },
  {
    key: 'installmentFrequency',
    label: 'Taksit sıklığı',
    kind: 'select',
    required: true,
    options: labelOptions(INSTALLMENT_FREQUENCY_LABELS),
    initial: 'yok',
  },
  {
    key: 'principalMethod',
    label: 'Anapara yöntemi',
    kind: 'select',
    options: labelOptions(PRINCIPAL_METHOD_LABELS),
  },

  { key: 'interestRate', label: 'Faiz oranı', kind: 'percent', section: 'Faiz' },
  { key: 'ratePeriod', label: 'Faiz dönemi', kind: 'select', options: labelOptions(RATE_PERIOD_LABELS) },
  { key: 'dayBasis', label: 'Gün esası', kind: 'integer', options: plainOptions(DAY_BASES.value) },
  {
    key: 'interestStartDate',
    label: 'Faiz başlangıcı',
    kind: 'date',
    hint: 'Oran değiştiyse yeni oranın ilk günü; önceki günler eski oranla kalır.',
  },

  {
    key: 'commissionRate',
    label: 'Komisyon oranı',
    kind: 'percent',
    section: 'Komisyon',
    hint: 'Oran ya da tutardan yalnız birini yazın.',
  },
  { key: 'commissionAmountMinor', label: 'Komisyon tutarı', kind: 'money' },
  {
    key: 'commissionPeriod',
    label: 'Komisyon dönemi',
    kind: 'select',
    options: labelOptions(COMMISSION_PERIOD_LABELS),
  },
  {
    key: 'commissionDate',
    label: 'Komisyon tarihi',
    kind: 'date',
    // Shown for a one-off commission only, where a single date is enough.
    visibleWhen: ({ commissionPeriod }) => commissionPeriod === 'tek_sefer',
  },
  {
    key: 'commissionStartDate',
    label: 'Komisyon başlangıcı',
    kind: 'date',
    hint: 'Boşsa kullanım tarihi esas alınır.',
    // The exact opposite of the condition above, so one of the two dates is visible at any time.
    // With no period chosen yet, the start date is the one that shows.
    visibleWhen: ({ commissionPeriod }) => commissionPeriod !== 'tek_sefer',
  },
  NOTE_FIELD,
];
