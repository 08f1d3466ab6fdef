/*
 * Turns a parsed filter into the matching entries of the maturity calendar, with totals and notes
 * on what the result leaves out. The calendar is asked for all dates; currency, bank, reading
 * rights and period are then applied here, and only after that the kind of record. That order
 * matters, because the notes and the guarantee letters are drawn from events that passed the first
 * step but may not be listed. Totals are built from the listed records alone. The same filter can
 * also be put into words for the reader.
 */
import type { Labeler } from '../../banka/kredi/labeler.ts';
import { findProductType, GUARANTEE_PRODUCT_TYPE } from '../../banka/kredi/product-types.ts';
import { totalsByCurrency } from '../../money/bucket.ts';
import { ZERO } from '../../money/decimal.ts';
import {
  type MaturityEvent,
  type MaturityInput,
  maturityCalendar,
} from '../../nakit/periods/maturity-calendar.ts';
import { formatDate } from '../../text/dates.ts';
import { kindLabel, type QueryFilter } from './parse.ts';
import type { QueryPeriod } from './period.ts';
import { QUERY_GROUPS, type QueryGroup, type QueryKind } from './vocabulary.ts';

const UNDATED_NOTE = 'Vade tarihi veya taksit planı girilmemiş kayıtlar bu sonuçta yer almaz.';
const PLANNED_PAYMENTS_NOTE =
  'Maaş, kira ve vergi gibi planlanan ödemeler bu sonuçta yer almaz; bunlar nakit planındadır.';
const PRINCIPAL_NOTE = 'Vadesinde kapanan kredilerde yalnız anapara toplandı; faizi bu sonuçta yer almaz.';
/**
 * Ends in a colon because `selectQueryRecords` appends the titles and due dates.
 */
const LETTERS_NOTE =
  'Kredi ürünü olarak kayıtlı teminat mektupları listeye ve toplama alınmaz; aranan dönemde vadesi gelenler:';
const CHEQUES_AND_BANKS_NOTE =
  'Çekler bir banka kaydına bağlı olmadığı için banka yazılan sorguda listelenmez.';

export const describeQueryFilter = (
  { companyId, bankId, currency, kinds, cheques, loansOnly, period }: QueryFilter,
  labeler: Labeler,
): string =>
  [
    companyId && `Şirket: ${labeler.company(companyId)}`,
    bankId && `Banka: ${labeler.bank(bankId)}`,
    currency && `Para birimi: ${currency}`,
    `Tür: ${kinds.map((kind) => kindLabel(kind, { cheques, loansOnly })).join(', ')}`,
    period && `Dönem: ${period.label}`,
  ]
    .filter(Boolean)
    .join(' · ');

/**
 * The specific kinds are tried before "odeme", so an event gets one group and is counted once.
 * When both "taksit" and "odeme" are asked for, an instalment goes to "taksit"; when only "odeme"
 * is, it goes there if it is a cash outflow.
 */
function kindOf(
  event: MaturityEvent,
  { kinds, cheques, loansOnly }: QueryFilter,
): { kind: QueryKind; group: QueryGroup } | null {
  const { kind } = event;
  if ((kind === 'taksit' || kind === 'teminat') && kinds.includes(kind)) return { kind, group: kind };
  if (
    (kind === 'cek_alinan' || kind === 'cek_yazilan') &&
    kinds.includes('cek') &&
    kind === (cheques ?? kind)
  )
    return { kind: 'cek', group: kind };
  // Applies to payments only: a written cheque that was asked for as "cek" has already been
  // returned above.
  const isAsked = kinds.includes('odeme') && !(loansOnly && kind === 'cek_yazilan');
  return event.cashOutflow && isAsked ? { kind: 'odeme', group: 'odeme' } : null;
}

/** What fell due on a day off isn't late yet: it is to be paid on the next working day. */
const askedDay = ({ dueDate, payDay }: MaturityEvent, asOf: string, period: QueryPeriod | null): string =>
  period?.byPayDay || (dueDate < asOf && payDay >= asOf) ? payDay : dueDate;

/** Most letters stand among the collaterals, too: listed here, they would count twice. */
function lettersAmong(events: readonly MaturityEvent[], { products }: Pick<MaturityInput, 'products'>) {
  const letters = new Set(
    products
      .filter(({ productType }) => findProductType(productType)?.name === GUARANTEE_PRODUCT_TYPE.value)
      .map(({ id }) => id),
  );
  // Only the first source is looked at, and an event without sources matches no letter.
  return events
    .filter(({ kind, sources: [record] }) => kind === 'urun_vade' && letters.has(record?.id ?? ''))
    .map(({ title, dueDate }) => `${title} ${formatDate(dueDate)}`);
}

/**
 * `mayRead` is applied before anything is derived from an event, so records, totals and the titles
 * in the notes hold only what the caller allows.
 */
export function selectQueryRecords(
  filter: QueryFilter,
  data: Omit<MaturityInput, 'range'>,
  mayRead: (event: MaturityEvent) => boolean,
) {
  const { companyId, bankId, currency, kinds, period } = filter;
  const { asOf, labeler } = data;
  // The range stays open because the period may be measured by the pay day instead of the due day,
  // which `askedDay` decides per event.
  const events = maturityCalendar({
    ...data,
    range: 'all',
    companyId: companyId ?? undefined,
    bankId: bankId ?? undefined,
  });
  const asked = events.filter((event) => {
    // With a bank or a currency in the filter, an event that has none is left out as well.
    if ((currency && event.currency !== currency) || (bankId && event.bankId !== bankId)) return false;
    const day = askedDay(event, asOf, period);
    return mayRead(event) && (!period || (day >= period.first && day <= period.last));
  });
  const letters = kinds.includes('teminat') ? lettersAmong(asked, data) : [];
  const records = asked.flatMap((event) => {
    const found = kindOf(event, filter);
    if (!found) return [];
    // The order of the spreads matters: `found` replaces the event's own kind, so "cek_alinan"
    // becomes "cek" and the direction lives on in `group`. `overdue` goes by the pay day:
    // something due on a Saturday and payable on Monday isn't overdue on Sunday.
    return {
      ...event,
      ...found,
      overdue: event.payDay < asOf,
      companyName: labeler.company(event.companyId),
      bankName: event.bankId && labeler.bank(event.bankId),
      sourceTable: event.sources[0]?.table ?? null,
      sourceId: event.sources[0]?.id ?? null,
    };
  });
  const totals = QUERY_GROUPS.flatMap((group) => {
    const items = records.flatMap(({ amount, currency, title, ...record }) => {
      // Records without an amount or a currency stay in the list but can't be added up.
      if (record.group !== group || !amount || !currency) return [];
      // An amount whose value isn't known adds zero and passes its title on as `unknown`. It still
      // counts in `count`, so the sum may cover fewer records than the number beside it.
      const { value, sources, status } = amount;
      return {
        currency,
        sources,
        amount: value ?? ZERO,
        estimated: status === 'tahmini',
        unknown: value ? undefined : title,
      };
    });
    return totalsByCurrency(items).map((sum) => ({
      ...sum,
      group,
      count: items.filter((item) => item.currency === sum.currency).length,
    }));
  });
  // The note on principal appears only when a product maturity is really listed, hence the second
  // `kindOf`. Letters are named only when collaterals were asked for.
  return {
    records,
    totals,
    notes: [
      UNDATED_NOTE,
      ...(kinds.includes('odeme') ? [PLANNED_PAYMENTS_NOTE] : []),
      ...(asked.some((event) => event.kind === 'urun_vade' && kindOf(event, filter)) ? [PRINCIPAL_NOTE] : []),
      ...(bankId && kinds.includes('cek') ? [CHEQUES_AND_BANKS_NOTE] : []),
      ...(letters.length ? [`${LETTERS_NOTE} ${letters.join(', ')}.`] : []),
    ],
  };
}
