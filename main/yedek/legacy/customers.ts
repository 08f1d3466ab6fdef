// A card of the former program served several companies; here each of them gets a file of its own.

import { z } from 'zod';
import { ZvError } from '#shared/errors/zv-error.ts';
import { MUSTERI_DEPARTMENT_LABELS } from '#shared/musteri/dosya/codes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { customerLimits, customerOpinions, customers } from '../../db/schema/index.ts';
import { findCustomerByTaxNo } from '../../db/stores/musteri/customers.ts';
import { joined, textOrNone } from './fields.ts';
import type { LegacyImporter, LegacyOutcome, LegacyRun } from './importer.ts';
import { jsonText } from './json-text.ts';
import { idOfLegacyRecord, saveLegacyRecord } from './legacy-record.ts';

/** Unlike its other records, the cards hold whole numbers: their amounts are read as kuruş. */
const whole = z.int().nullable().default(null);

/**
 * A null or missing column means no opinion, while a text that isn't JSON refuses the whole card.
 * The decision may be any word; importFileRecords deals with the ones it doesn't know.
 */
const opinion = jsonText
  .pipe(
    z.object({
      decision: z.string(),
      band: textOrNone,
      note: textOrNone,
      author: textOrNone,
      updated_at: z.string(),
    }),
  )
  .nullish();

/**
 * Kept loose on purpose: a plain object would drop the columns not named here, and noteOf could no
 * longer write them into the note. A card needs an id, a name that isn't blank and at least one
 * company.
 */
const card = z.looseObject({
  id: z.string().min(1),
  name: z.string().trim().min(1),
  tax_number: textOrNone,
  companies: jsonText.pipe(z.array(z.string()).min(1)),
  status: textOrNone,
  created_at: z.string(),
  updated_at: z.string(),
  contact: textOrNone,
  phone: textOrNone,
  city: textOrNone,
  sector: textOrNone,
  company_age: whole,
  cheque_score: whole,
  kkb_limit: whole,
  kkb_risk: whole,
  financial_updated_at: textOrNone,
  finance_opinion: opinion,
  marketing_opinion: opinion,
  manual_limits: jsonText
    .pipe(z.object({ dbs_limit: whole, dbs_risk: whole, company_limit: whole }))
    .nullish(),
  dbs_card_override: jsonText.pipe(z.object({ amount: whole, reason: textOrNone })).nullish(),
  payment_risks: jsonText.pipe(z.object({ open: z.record(z.string(), whole) })).nullish(),
  // Whose figures these are stands in the columns beside them.
  open_risk_updated_at: textOrNone,
  open_risk_author: textOrNone,
  dbs_updated_at: textOrNone,
  dbs_author: textOrNone,
  financial_author: textOrNone,
});
type Card = z.output<typeof card>;

/**
 * A word that isn't listed here doesn't refuse the card: it becomes 'incelemede' and is kept in
 * the opinion's text.
 */
const DECISIONS: Readonly<Record<string, string>> = {
  Olumlu: 'olumlu',
  'Şartlı olumlu': 'sartli_olumlu',
  Olumsuz: 'olumsuz',
};

/**
 * A longer note is cut at its end without an error.
 */
const LONGEST_NOTE = 2000;

/** The group's companies have a column each. */
const COMPANY_COLUMNS = [
  { prefix: 'open_risk_', label: 'Açık risk', at: 'open_risk_updated_at', by: 'open_risk_author' },
  { prefix: 'dbs_limit_', label: 'DBS limiti', at: 'dbs_updated_at', by: 'dbs_author' },
] as const;

/**
 * Tells one unlisted column as a line of the note. A column open_risk_ADA holding 150000 becomes
 * "Açık risk (ADA)" with 1500 lira, followed by the date and author of the open risks where the
 * card has them.
 */
function columnText(legacy: Card, name: string, value: unknown): string {
  // The prefix also fits open_risk_updated_at and open_risk_author, but those are in the card's
  // shape, so noteOf has left them out before.
  const known = COMPANY_COLUMNS.find(({ prefix }) => name.startsWith(prefix));
  if (!known || typeof value !== 'number') return `${name}: ${value}`;
  const { prefix, label, at, by } = known;
  // The first ten characters of a timestamp are its day. With neither date nor author, joined
  // gives null and the separator is left out too.
  const told = joined([legacy[at] && formatDate(legacy[at].slice(0, 10)), legacy[by]], ', ');
  return `${label} (${name.slice(prefix.length)}): ${formatMoneyMinor(value, 'TRY')}${told ? ` · ${told}` : ''}`;
}

/** What has no field here stays readable in the card's note. */
function noteOf(legacy: Card): string | null {
  // A listed column is skipped even where no field takes it, such as created_at. A zero is a value
  // and stays.
  const others = Object.entries(legacy).filter(
    ([name, value]) => !(name in card.shape) && value !== null && value !== '',
  );
  // The order decides what is lost when the note is cut: the status stands first, the unlisted
  // columns last. A risk of null gives false, which joined drops.
  const lines = [
    legacy.status && `Eski programdaki durum: ${legacy.status}`,
    ...Object.entries(legacy.payment_risks?.open ?? {}).map(
      ([company, amount]) =>
        amount !== null && `Ödeme riski (${company}): ${formatMoneyMinor(amount, 'TRY')}`,
    ),
    ...others.map(([name, value]) => columnText(legacy, name, value)),
  ];
  return joined(lines, '\n')?.slice(0, LONGEST_NOTE) ?? null;
}

/**
 * Saves the opinions and limits of one customer file. Their ids come from the file's id and a
 * fixed key, so that a later import finds the same records instead of adding more.
 */
function importFileRecords(legacy: Card, customerId: string, run: LegacyRun): void {
  for (const [department, given] of [
    ['finans', legacy.finance_opinion],
    ['pazarlama', legacy.marketing_opinion],
  ] as const) {
    if (!given) continue;
    // 'Şartlı olumlu' gives 'sartli_olumlu' and leaves the word out of the text; an unknown word
    // gives undefined, and the text then begins with that word.
    const decision = DECISIONS[given.decision];
    saveLegacyRecord(
      customerOpinions,
      idOfLegacyRecord('customer_opinions', `${customerId}\n${department}`),
      {
        customerId,
        department,
        decision: decision ?? 'incelemede',
        opinion: joined([!decision && given.decision, given.band, given.note]),
        at: given.updated_at.slice(0, 10),
        by: given.author ?? MUSTERI_DEPARTMENT_LABELS[department],
      },
      run,
    );
  }
  const { manual_limits: limits, dbs_card_override: special } = legacy;
  // The defaults replace undefined, so a missing object or a shorter row ends as null. A row with
  // neither limit nor risk is skipped, but a limit of 0 is saved.
  for (const [key, limitKind, label, limitMinor = null, riskMinor = null, note = null] of [
    ['dbs', 'dbs', 'Eski programdan', limits?.dbs_limit, limits?.dbs_risk],
    ['acik_hesap', 'acik_hesap', 'Eski programdan', limits?.company_limit],
    ['dbs_ozel', 'dbs', 'Eski programdan, özel', special?.amount, null, special?.reason],
  ] as const)
    if (limitMinor !== null || riskMinor !== null)
      saveLegacyRecord(
        customerLimits,
        idOfLegacyRecord('customer_limits', `${customerId}\n${key}`),
        { customerId, limitKind, label, currency: 'TRY', limitMinor, riskMinor, note },
        run,
      );
}

/**
 * Saves the card as the file of one company. The company is part of the id, so a card of two
 * companies gives two files that don't overwrite each other.
 */
function importFile(legacy: Card, companyId: string, run: LegacyRun): LegacyOutcome {
  const id = idOfLegacyRecord('intel_customers', `${legacy.id}\n${companyId}`);
  const taken = legacy.tax_number && findCustomerByTaxNo(run.repo.db, companyId, legacy.tax_number);
  // The same id means that an earlier import brought this very file, which is no clash. Otherwise
  // the error refuses the whole row, along with the files already saved for the card's other
  // companies.
  if (taken && taken.id !== id)
    throw new ZvError(
      'DOGRULAMA',
      'Aynı vergi numarasıyla bir müşteri dosyası zaten olduğu için aktarılmadı.',
    );
  // The age is counted from the year in which the figures were updated, not from today: an age of
  // 12 on a card updated in 2026 gives 2014.
  const ageYear = Number((legacy.financial_updated_at ?? legacy.updated_at).slice(0, 4));
  const outcome = saveLegacyRecord(
    customers,
    id,
    {
      companyId,
      title: legacy.name,
      taxNo: legacy.tax_number,
      establishedYear: legacy.company_age === null ? null : ageYear - legacy.company_age,
      chequeScore: legacy.cheque_score,
      kkbLimitMinor: legacy.kkb_limit,
      kkbRiskMinor: legacy.kkb_risk,
      contactName: legacy.contact,
      phone: legacy.phone,
      city: legacy.city,
      sector: legacy.sector,
      note: noteOf(legacy),
    },
    run,
  );
  // The file comes first, as its opinions and limits carry its id. When it was left as it was,
  // they are left too.
  if (outcome !== 'existing') importFileRecords(legacy, id, run);
  return outcome;
}

export const legacyCustomers: LegacyImporter = {
  table: 'intel_customers',
  label: 'Müşteri kartı',
  importRow(row, run) {
    const legacy = card.parse(row);
    // Once one company is mapped, the others are passed over without a message.
    const mapped = legacy.companies.filter(run.isMapped);
    // A card of no mapped company is refused under the name of its first.
    const companyIds = new Set((mapped.length ? mapped : legacy.companies).map(run.companyIdOf));
    // Two names mapped to the same company give one id in the set, so the file is saved once.
    const outcomes = [...companyIds].map((companyId) => importFile(legacy, companyId, run));
    // The row counts once, however many files it gave: one existing and one created file make it
    // 'created'.
    return outcomes.find((outcome) => outcome !== 'existing') ?? 'existing';
  },
};
