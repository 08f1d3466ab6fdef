// A process card's meetings, offers and documents become the notes of the process.
import { z } from 'zod';
import { currencySchema, isoDateSchema } from '#shared/contracts/fields.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { bankProcesses, bankProcessNotes } from '../../db/schema/index.ts';
import { bankIdOf, dateOrNone, joined, lira, textOrNone, userIdOf } from './fields.ts';
import type { LegacyImporter } from './importer.ts';
import { jsonText } from './json-text.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

/**
 * Gives one schema entry per name, each with the same textOrNone: texts('stage', 'owner') makes {
 * stage: textOrNone, owner: textOrNone }. The const type parameter keeps the literal names, and
 * the cast restores them, since Object.fromEntries types its keys as plain strings. Without both,
 * the spread fields would be lost from the type of the card.
 */
const texts = <const Name extends string>(...names: Name[]) =>
  Object.fromEntries(names.map((name) => [name, textOrNone])) as Record<Name, typeof textOrNone>;

const id = z.string().min(1);
/**
 * An amount that is missing from the card is read as null, so the code below has one empty case to
 * deal with instead of two.
 */
const amount = lira.nullable().default(null);

/**
 * The three lists, the notification and the outcome must be there, though a list may be empty. A
 * card that lacks one of them fails to parse, and with it the whole row.
 */
const card = jsonText.pipe(
  z.object({
    id,
    company: z.string(),
    bankId: z.string(),
    currency: currencySchema,
    title: z.string().trim().min(1),
    opened: isoDateSchema,
    followUp: dateOrNone,
    requested: amount,
    requestedCash: amount,
    requestedNonCash: amount,
    ...texts('stage', 'owner', 'officer', 'officerEmail', 'officerPhone', 'nextAction', 'notes'),
    meetings: z.array(
      z.object({ id, date: dateOrNone, ...texts('channel', 'people', 'subject', 'notes', 'nextAction') }),
    ),
    offers: z.array(
      z.object({
        id,
        date: dateOrNone,
        validUntil: dateOrNone,
        amount,
        ...texts('interest', 'commission', 'conditions', 'status'),
      }),
    ),
    documents: z.array(
      z.object({
        id,
        requestedOn: dateOrNone,
        due: dateOrNone,
        sentOn: dateOrNone,
        ...texts('name', 'status', 'recipient', 'notes'),
      }),
    ),
    notification: z.object({
      date: dateOrNone,
      validUntil: dateOrNone,
      total: amount,
      cash: amount,
      nonCash: amount,
      ...texts('reference', 'conditions'),
    }),
    outcome: z.object({ date: dateOrNone, ...texts('status', 'reason', 'notes') }),
  }),
);
type Card = z.output<typeof card>;

/** An outcome of another name keeps that name. */
const OUTCOMES: Readonly<Record<string, string>> = {
  'Sonuç bekleniyor': 'bekliyor',
  Olumlu: 'onaylandi',
  Olumsuz: 'reddedildi',
};

/**
 * An empty or null text comes back as it is, so a label never stands without a value.
 */
const named = (name: string, text: string | null) => text && `${name}: ${text}`;
const dated = (name: string, date: string | null) => date && named(name, formatDate(date));
/**
 * Compares with null instead of testing for truth, so that an amount of 0 is still written out.
 */
const moneyIn = (currency: string) => (name: string, minor: number | null) =>
  minor !== null && named(name, formatMoneyMinor(minor, currency));

/**
 * Flattens the card into notes of one shape: id, date, kind and text. The limit notice has no id
 * of its own and there is one to a card, so it takes the fixed id 'teblig'. A note may come out
 * without text; importRow passes over those.
 */
function notesOf({ currency, meetings, offers, documents, notification: notice }: Card) {
  const money = moneyIn(currency);
  const noticeText = joined([
    notice.reference,
    money('Toplam', notice.total),
    money('Nakit', notice.cash),
    money('Gayrinakdi', notice.nonCash),
    dated('Geçerlilik', notice.validUntil),
    notice.conditions,
  ]);
  return [
    ...meetings.map(({ id, date, channel, people, subject, notes, nextAction }) => ({
      id,
      date,
      kind: 'gorusme' as const,
      text: joined([channel, people, subject, notes, named('Sonraki adım', nextAction)]),
    })),
    ...offers.map(({ id, date, ...offer }) => ({
      id,
      date,
      kind: 'teklif' as const,
      text: joined([
        money('Tutar', offer.amount),
        named('Faiz', offer.interest),
        named('Komisyon', offer.commission),
        dated('Geçerlilik', offer.validUntil),
        offer.conditions,
        offer.status,
      ]),
    })),
    ...documents.map(({ id, requestedOn, name, status, due, sentOn, recipient, notes }) => ({
      id,
      date: requestedOn,
      kind: 'evrak' as const,
      text: joined([name, status, dated('Son gün', due), dated('Gönderim', sentOn), recipient, notes]),
    })),
    { id: 'teblig', date: notice.date, kind: 'not' as const, text: named('Limit tebliği', noticeText) },
  ];
}

export const legacyProcesses: LegacyImporter = {
  table: 'bank_processes',
  label: 'Banka süreci',
  importRow(row, run) {
    const legacy = card.parse(row.payload);
    const { currency, stage, outcome } = legacy;
    const money = moneyIn(currency);
    // The process is saved under this id and its notes refer to it, so both must use the same
    // value.
    const processId = idOfLegacyRecord('bank_processes', legacy.id);
    // A missing outcome status counts as 'bekliyor', 'Olumlu' becomes 'onaylandi', and a status
    // that OUTCOMES lacks is kept as written. The stage 'Tamamlandı' alone closes the process;
    // another stage, or none, leaves it 'aktif'.
    const process = {
      companyId: run.companyIdOf(legacy.company),
      bankId: bankIdOf(run, legacy.bankId),
      subject: legacy.title,
      stage,
      ownerUserId: userIdOf(run, legacy.owner),
      requestedLimitMinor: legacy.requested,
      currency,
      nextAction: legacy.nextAction,
      nextActionDate: legacy.followUp,
      outcome: outcome.status ? (OUTCOMES[outcome.status] ?? outcome.status) : 'bekliyor',
      outcomeDate: outcome.date,
      outcomeReason: joined([outcome.reason, outcome.notes]),
      status: stage === 'Tamamlandı' ? ('kapali' as const) : ('aktif' as const),
      note: joined([
        legacy.notes,
        named('Banka yetkilisi', joined([legacy.officer, legacy.officerEmail, legacy.officerPhone], ', ')),
        money('Nakit talep', legacy.requestedCash),
        money('Gayrinakdi talep', legacy.requestedNonCash),
      ]),
    };
    const result = saveLegacyRecord(bankProcesses, processId, process, run);
    // The process speaks for the whole card: when it counts as existing, its notes are not looked
    // at either, and the results of saving the notes are not reported.
    if (result === 'existing') return result;
    for (const { id, date, kind, text } of notesOf(legacy)) {
      if (!text) continue;
      // The kind is part of the key because a meeting and an offer of one card may bear the same
      // id. For card 7, meeting 1 is keyed by 7, gorusme and 1, and offer 1 by 7, teklif and 1.
      // Changing this format would give notes already taken over a different key at the next
      // import.
      const noteId = idOfLegacyRecord('bank_process_notes', `${legacy.id}\n${kind}\n${id}`);
      // Noon, so that the note shows on its own day in every time zone.
      const at = `${date ?? legacy.opened}T12:00:00.000Z`;
      saveLegacyRecord(bankProcessNotes, noteId, { processId, at, kind, text }, run);
    }
    return result;
  },
};
