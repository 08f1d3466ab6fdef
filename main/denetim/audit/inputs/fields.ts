// The system's value beats a typed one, and a typed one that differs is reported.
import type { AuditInputField } from '#shared/contracts/denetim/audit-risk.ts';
import { AUDIT_INPUT_SOURCE_TEXT } from '#shared/denetim/audit/answers.ts';
import { GIRDI_FARKI_TOLERANSI_MINOR } from '#shared/denetim/audit/method.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import type { SystemValue } from './system-values.ts';

/**
 * A difference of exactly the tolerance already counts, and the order of the amounts doesn't
 * matter.
 */
export const amountsDiffer = (a: number, b: number): boolean =>
  Math.abs(a - b) >= GIRDI_FARKI_TOLERANSI_MINOR.value;

type FieldName = Pick<AuditInputField, 'kind' | 'field' | 'label' | 'unit'>;

/**
 * Gives one of three states: missing, typed, or locked to the system's value. An omitted manual
 * value counts as null, but a typed 0 is an answer.
 */
export function alanKur(name: FieldName, auto: SystemValue, manual: number | null = null): AuditInputField {
  const base = { ...name, locked: false, manualValue: null, difference: null };
  // Only a failed lookup carries 'neden', so this tells the two forms of SystemValue apart.
  if ('neden' in auto)
    return manual === null
      ? { ...base, source: 'eksik', value: null, detail: auto.neden }
      : {
          ...base,
          source: 'elle',
          value: manual,
          detail: `Elle girilen değer kullanıldı. Sistemden alınamadı: ${auto.neden}`,
        };
  const { deger, kaynak, ayrinti } = auto;
  const locked = {
    ...base,
    source: kaynak,
    value: deger,
    locked: true,
    detail: `${AUDIT_INPUT_SOURCE_TEXT[kaynak]} alındı. ${ayrinti}`,
  };
  const money = name.unit === 'para';
  // Money may differ by less than the tolerance without a report; other units, such as a head
  // count, must match exactly.
  if (manual === null || !(money ? amountsDiffer(manual, deger) : manual !== deger)) return locked;
  const text = money ? formatMoneyMinor : String;
  return {
    ...locked,
    manualValue: manual,
    difference: `Elle girilen ${text(manual)}, sistemden ${text(deger)}. Hesapta sistemden alınan değer kullanıldı.`,
  };
}

/**
 * A field from alanKur falls under exactly one of the first three counts. Those in farkli are
 * locked fields too, so the four don't add up to the total.
 */
export const girdiSayilari = (fields: readonly AuditInputField[]) => ({
  sistemden: fields.filter(({ locked }) => locked).length,
  elle: fields.filter(({ source }) => source === 'elle').length,
  eksik: fields.filter(({ source }) => source === 'eksik').length,
  farkli: fields.filter(({ difference }) => difference).length,
});
