// The choices and groups of fields that several calculators share.

import { RATE_PERIOD_LABELS } from '#shared/banka/kredi/terms.ts';
import {
  DEPOSIT_STOPAJ_CODES,
  HESAP_MAX_DAYS,
  HESAP_MAX_FLOWS,
  HESAP_MAX_PERIODS,
} from '#shared/karar/hesap/constants.ts';
import { labelOptions } from '#shared/text/options.ts';
import {
  choice,
  type FieldItem,
  is,
  type ListItem,
  needed,
  options,
  type RequestInput,
} from '../form/config.ts';
import { getPath } from '../form/request.ts';

/**
 * Option values are strings taken from the label table's keys, so the choices follow that table.
 */
export const RATE_UNIT = labelOptions(RATE_PERIOD_LABELS);
export const TERM_UNIT = options(['ay', 'Ay'], ['yil', 'Yıl']);
export const TIMING = options(['son', 'Dönem sonu'], ['bas', 'Dönem başı']);
export const FX_FIELD = options(
  ['forexSelling', 'Döviz satış'],
  ['forexBuying', 'Döviz alış'],
  ['selling', 'Efektif satış'],
  ['buying', 'Efektif alış'],
);
const DAY_BASIS = options([360, '360 gün'], [365, '365 gün']);
const STOPAJ_MODE = options(
  ['yok', 'Stopaj yok'],
  ['defter', 'Parametreler defterinden'],
  ['elle', 'Oranı elle gir'],
);
const DEPOSIT_BUCKETS = DEPOSIT_STOPAJ_CODES.value.map(({ bucket, label }) => ({ value: bucket, label }));

export const PRINCIPAL_HINT = 'Faiz işleyecek tutar.';
export const RATE_HINT = 'Yüzde olarak; %40 için 40 yazın.';

export const PERIOD_BOUNDS = { min: 1, max: HESAP_MAX_PERIODS.value };
export const DAY_BOUNDS = { min: 1, max: HESAP_MAX_DAYS.value };

/**
 * Options hold their values as text, here '360' and '365'; valueType marks the field's value as a
 * number.
 */
export const dayBasisField = choice('dayBasis', 'Gün esası', DAY_BASIS, {
  valueType: 'number',
  hint: 'Bankanın faiz hesabında kullandığı yıl gün sayısı.',
});

/**
 * The conditions read the same flat, dotted keys that the prefix builds, so the prefix must be the
 * one under which the form holds its texts. At yok neither further field shows; defter brings the
 * bucket and elle the rate.
 */
export const stopajFields = (prefix: string): FieldItem[] => [
  choice(`${prefix}.mode`, 'Stopaj (mevduat)', STOPAJ_MODE, {
    hint: 'Mevduat faizinden kesilen vergi. Defter seçilirse oran Parametreler defterinden vade dilimine göre okunur.',
  }),
  choice(`${prefix}.bucket`, 'Mevduat vade dilimi', DEPOSIT_BUCKETS, {
    when: is(`${prefix}.mode`, 'defter'),
  }),
  needed(`${prefix}.rate`, 'Stopaj oranı', 'percent', {
    when: is(`${prefix}.mode`, 'elle'),
    hint: 'Bankanızın uyguladığı stopaj oranı; %15 için 15 yazın.',
  }),
];

/**
 * Shown only while the form's own mode field is duzensiz, so a form that takes this list needs
 * that field.
 */
export const flowsList: ListItem = {
  kind: 'list',
  key: 'flowsMinor',
  label: 'Nakit akımları',
  itemLabel: 'Dönem',
  min: 2,
  max: HESAP_MAX_FLOWS.value,
  fields: [needed('value', 'Tutar', 'signedMoney')],
  newItem: () => ({ value: '' }),
  when: is('mode', 'duzensiz'),
  hint: 'İlk satır 0. dönemdir (iskontolanmaz); çıkışları eksi yazın.',
};

/** The operations take the flows as bare amounts, and their number as the periods. */
export function withFlatFlows(input: RequestInput): RequestInput {
  // Without a list the flows become null, and the periods typed in the form stay as they are.
  if (!Array.isArray(input.flowsMinor)) return { ...input, flowsMinor: null };
  // An amount that is missing counts as 0 instead of being dropped, so the flows after it keep
  // their periods.
  const flowsMinor = input.flowsMinor.map((row) => getPath(row, 'value') ?? 0);
  // The first flow is period 0, so three flows make 2 periods. The floor of 1 covers a list of one
  // row or none.
  return { ...input, periods: Math.max(flowsMinor.length - 1, 1), flowsMinor };
}
