// How a user names a document or one of its articles, for mappings and for the watch list.

import { labelOptions } from '#kit/form/label-options.ts';
import type { ContractField } from '#kit/form/use-contract-form.tsx';
import { ESLEME_BELGE_TURLERI, ESLEME_MADDE_TUR_ADLARI } from '#shared/mevzuat/esleme/adlar.ts';
import { mevzuatTurAdi } from '#shared/mevzuat/kayit/kinds.ts';
import { toTurkishUpper } from '#shared/text/folding.ts';

/**
 * Start values for the two selects of the form. An empty maddeTuru stands for the whole document,
 * the choice the select names with its emptyLabel.
 */
export interface BelgeSecimi {
  belgeTur: string;
  maddeTuru: string;
}

/**
 * A first use starts at an article of a law.
 */
export const ILK_SECIM: BelgeSecimi = { belgeTur: 'kanun', maddeTuru: 'madde' };

/**
 * The kinds are passed in so that a caller can open the form with those used last; the two number
 * fields get no initial value.
 */
export const belgeAlanlari = ({ belgeTur, maddeTuru }: BelgeSecimi): readonly ContractField[] => [
  {
    key: 'belgeTur',
    label: 'Belge türü',
    kind: 'select',
    required: true,
    initial: belgeTur,
    options: ESLEME_BELGE_TURLERI.map((value) => ({ value, label: mevzuatTurAdi(value) })),
  },
  {
    key: 'belgeNo',
    label: 'Belge numarası',
    kind: 'text',
    required: true,
    placeholder: '5520',
    absent: 'Belgenin numarasını yazın.',
  },
  {
    key: 'maddeTuru',
    label: 'Madde türü',
    kind: 'select',
    emptyLabel: 'Belgenin tamamı',
    initial: maddeTuru,
    options: labelOptions(ESLEME_MADDE_TUR_ADLARI),
  },
  {
    key: 'maddeNo',
    label: 'Madde numarası',
    kind: 'text',
    placeholder: '32/C',
    maxLength: 20,
    // The number is asked for only while an article kind is chosen: 'madde' shows the field, and
    // null or an empty string, meaning the whole document, hides it.
    visibleWhen: (values) => Boolean(values.maddeTuru),
    absent: 'Madde numarasını yazın ya da madde türünde “Belgenin tamamı”nı seçin.',
  },
];

/** As the operations take it. */
export const belgeSecimiOf = (payload: Readonly<Record<string, unknown>>): object => ({
  ...payload,
  maddeTuru: payload.maddeTuru ?? null,
  maddeNo: typeof payload.maddeNo === 'string' ? toTurkishUpper(payload.maddeNo) : null,
});
