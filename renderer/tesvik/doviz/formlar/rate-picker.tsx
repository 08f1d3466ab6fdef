/*
 * Fetches the exchange rate of one currency and day from the program's rate table and offers it to
 * the surrounding form through onPick. pickRate chooses the row and turns it into form texts,
 * while RatePicker holds the chosen rate type and the busy state. Two refs remember the latest
 * props and the last fetched rate. With them the component clears a fetched rate once the currency
 * or date changes, and ignores an answer that arrives for an earlier choice.
 */
import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { notifyError, notifyInfo } from '#kit/messages/toasts.ts';
import { ActionButton } from '#kit/page/action-button.tsx';
import type { OperationOutput } from '#shared/contracts/registry.ts';
import { RATE_FIELD_LABEL, RATE_FIELDS, type RateField } from '#shared/kur/fx-rate.ts';
import { formatDateTR } from '#shared/text/dates.ts';
import { call } from '../../../app/api/call.ts';
import { decimalToText } from './sale-draft.ts';

export interface PickedRate {
  rate: string;
  rateUnit: string;
  rateSource: string;
}

/**
 * The Turkish locale matters for the first letter: "i" becomes "İ", not "I".
 */
const capitalized = (text: string) => text.charAt(0).toLocaleUpperCase('tr') + text.slice(1);
const KINDS = RATE_FIELDS.map((value) => ({ value, label: capitalized(RATE_FIELD_LABEL[value]) }));

/** The day's rate of the table; none when it lacks that one. */
export function pickRate(
  rows: OperationOutput<'kur.list'>,
  { currency, date, field }: { currency: string; date: string; field: RateField },
): PickedRate | null {
  // Rows without a value for the chosen field are dropped first, so a bulletin that lacks it
  // doesn't hide a typed row that has it.
  const ofDay = rows.filter((rate) => rate.rateDate === date && rate.currency === currency && rate[field]);
  // As in every calculation, the bulletin comes before what a user typed.
  const row = ofDay.find(({ source }) => source === 'TCMB') ?? ofDay[0];
  const value = row?.[field];
  if (!row || !value) return null;
  const source = row.source === 'TCMB' ? 'TCMB bülteni' : 'elle girilen kur';
  // A missing or zero unit counts as 1, while a unit of 100 stays "100". The source text joins the
  // rate type, the origin and the day with " · ".
  return {
    rate: decimalToText(value),
    rateUnit: String(Number(row.unit) || 1),
    rateSource: [capitalized(RATE_FIELD_LABEL[field]), source, formatDateTR(date)].join(' · '),
  };
}

/**
 * What the form gets when a fetched rate is dropped: its unit and source must go with it, as they
 * describe that rate.
 */
const NO_RATE: PickedRate = { rate: '', rateUnit: '1', rateSource: '' };

interface Props {
  currency: string;
  date: string;
  /** As the form holds it. */
  rate: string;
  onPick(rate: PickedRate): void;
}

/** Brings a day's rate from the program's own table; it never makes one up. */
export function RatePicker({ currency, date, rate, onPick }: Props) {
  // Holds the props as of the last effect run. The effect compares against them, and fetchRate
  // reads them after its wait.
  const rated = useRef({ currency, date, rate });
  const picked = useRef<string | null>(null);
  // An effect event calls the latest onPick without making it a dependency, so a new callback on
  // each render doesn't run the effect again.
  const drop = useEffectEvent(() => onPick(NO_RATE));
  // The table's rate is that of one currency and day. A typed one may have been right before they were.
  useEffect(() => {
    const last = rated.current;
    rated.current = { currency, date, rate };
    const isOther = last.currency !== currency || last.date !== date;
    // Say "40,5" was fetched and the date then changes: the rate is still the fetched text, so it
    // is dropped. Had the user typed "41" over it, or had it come with a saved record, it differs
    // from picked and stays. A rate that changes together with the date stays too.
    if (isOther && rate && rate === last.rate && rate === picked.current) drop();
  }, [currency, date, rate]);
  const [field, setField] = useState<RateField>('forexBuying');
  const [busy, setBusy] = useState(false);
  const fetchRate = async () => {
    setBusy(true);
    try {
      const rows = await call('kur.list', { currency, from: date, to: date, limit: 5 });
      const found = pickRate(rows, { currency, date, field });
      // The currency or date may have changed during the call; a late rate would then be written
      // beside the wrong day. The finally block still runs and frees the button.
      if (rated.current.currency !== currency || rated.current.date !== date) return;
      if (found) {
        // Kept as the very text that the form receives, with its decimal comma, because the effect
        // compares strings.
        picked.current = found.rate;
        onPick(found);
      } else
        notifyInfo(
          `${formatDateTR(date)} tarihli ${currency} kuru kur tablosunda yok (hafta sonu ve tatillerde bülten yayımlanmaz). Kuru elle yazın veya Ayarlar'dan kurları güncelleyin.`,
        );
    } catch (error) {
      notifyError(error);
    } finally {
      setBusy(false);
    }
  };
  return (
    <div className="flex flex-wrap items-end gap-2 sm:col-span-2">
      <SelectField
        label="Kur türü"
        className="w-44"
        value={field}
        onChange={(next) => setField(RATE_FIELDS.find((known) => known === next) ?? 'forexBuying')}
        options={KINDS}
      />
      <ActionButton
        variant="outline"
        disabledReason={date ? null : 'Önce tarihi seçin.'}
        disabled={busy}
        onClick={fetchRate}
      >
        {busy ? 'Getiriliyor…' : 'Kur tablosundan getir'}
      </ActionButton>
    </div>
  );
}
