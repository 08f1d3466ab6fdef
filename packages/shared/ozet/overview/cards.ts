// The cards of the home screen. Each begins with its state.

import { z } from 'zod';
import { BAND_CODE_LABELS, STORED_BAND_CODES } from '../../analiz/bands.ts';
import { COVENANT_RESULTS } from '../../banka/kayit/vocabulary.ts';
import { USAGE_BAND_LABELS, USAGE_BANDS } from '../../banka/limit/thresholds.ts';
import { NOTIFICATION_KLASSES } from '../../bildirim/badge.ts';
import { nullableText } from '../../contracts/fields.ts';
import { findingsAttentionSchema } from '../../contracts/ozet/ozet.ts';
import { FX_SOURCES } from '../../kur/fx-rate.ts';
import { MATURITY_KINDS } from '../../nakit/periods/maturity-kinds.ts';
import { TASK_PRIORITIES } from '../../nakit/tasks.ts';
import { figureDtoSchema } from '../../wire/figure-dto.ts';
import { BACKUP_KINDS } from '../../yedek/kinds.ts';
import { cardLinkSchema, cardStateSchema } from './card-state.ts';

/**
 * The aliases keep the long schema readable.
 */
const fig = figureDtoSchema;
/**
 * Stands in most cards as the shorthand "link,", so this name is also the field's name in the
 * data. Renaming the constant would rename the field.
 */
const link = cardLinkSchema;
/**
 * Plain text without a format: dates, ids and codes that use it are not checked for their form.
 */
const text = z.string();
/**
 * Puts the state, the message and the first step beside the card's own fields, not in an object
 * around them. A field named like one of these three would replace it. The fields stay required in
 * each state, so a waiting or locked card must still supply them, with figures that say why they
 * have no value. The type parameter carries the exact fields into the inferred type.
 */
const card = <Fields extends z.ZodRawShape>(fields: Fields) => cardStateSchema.extend(fields);

/**
 * Shared by the maturities card and the tax calendar, so a change reaches both. daysLeft may be
 * negative, since the schema sets no lower bound. planned and settled are independent: a deadline
 * can have a payment in the plan and still be open.
 */
const taxDeadlineSchema = z.object({
  id: text,
  dueDate: text,
  title: text,
  taxType: text,
  periodLabel: nullableText,
  daysLeft: z.int(),
  /** A payment of the cash plan was made from it. */
  planned: z.boolean(),
  /** Filed, and paid where there was something to pay. */
  settled: z.boolean(),
});
/**
 * Taken from the schema, so that code which builds a deadline can't drift from what is checked.
 */
export type TaxDeadline = z.output<typeof taxDeadlineSchema>;

/**
 * Amounts of different currencies stay in separate entries and are never one sum here; the total
 * in lira travels beside them as tryEquivalent. Being a list, it keeps its order, but it doesn't
 * refuse a currency that comes twice.
 */
const byCurrency = z.array(z.object({ currency: text, figure: fig }));
/**
 * Used twice in the forecast: with a currency added for each currency, and as it is for the lira
 * equivalent. Only the shape is checked, not that the projected figure follows from the other
 * three.
 */
const projection = z.object({ balance: fig, collections: fig, payments: fig, projected: fig });
/**
 * Extended on two levels, once for a currency and once for each of its banks, so both show the
 * same four figures. The band is null when the usage can't be placed in one; limitStateText then
 * leaves it out of its text.
 */
const limitUsage = z.object({
  limit: fig,
  risk: fig,
  available: fig,
  usage: fig,
  band: z.enum(USAGE_BANDS).nullable(),
});
/**
 * One for each of the three areas: cash, bank and analysis. The reason may be null even where
 * access is refused, so a reader of it has to allow for that.
 */
const access = z.object({ allowed: z.boolean(), reason: nullableText });

/** Cash and bank by the latest trial balances. */
const trialBalanceCashSchema = z.object({
  kasa: fig,
  banka: fig,
  toplam: fig,
  rozet: text,
  kaynakEtiketi: text,
  sirketSayisi: z.int(),
  link,
});
/**
 * Found in the cash card as mizandan, where null means that there is nothing from trial balances
 * to show.
 */
export type TrialBalanceCash = z.output<typeof trialBalanceCashSchema>;

/** The bands of a run's ratios, then those that have none: not applicable, without thresholds, without a value. */
export const BAND_ORDER = [...STORED_BAND_CODES, 'BANTSIZ', 'YOK'] as const;

/**
 * Typed over BAND_ORDER, so a band added there won't compile until it has a label. The three
 * written out here come after the spread and would win over a label of the same code in
 * BAND_CODE_LABELS.
 */
export const BAND_LABELS: Readonly<Record<(typeof BAND_ORDER)[number], string>> = {
  ...BAND_CODE_LABELS,
  UYGULANMAZ: 'Uygulanmaz',
  BANTSIZ: 'Bantsız',
  YOK: 'Hesaplanamadı',
};

/**
 * Keyed by the number of days a payment card covers, where 1 means today alone. Other lengths have
 * no title: a lookup with 3 gives undefined, though the type promises text, so a new length needs
 * an entry here.
 */
export const PAYMENT_TITLES: Readonly<Record<number, string>> = {
  1: 'Bugün ödenecek',
  7: '7 gün içinde ödenecek',
  30: '30 gün içinde ödenecek',
};

/**
 * Expects whole days counted from today: -3 gives "3 gün geçti", 0 "Bugün", 1 "Yarın" and 5 "5 gün
 * sonra".
 */
export function dayDistanceText(days: number): string {
  // Past days must leave first, or -3 would find no word in the list and read "-3 gün sonra".
  if (days < 0) return `${-days} gün geçti`;
  // The list's index is the number of days. From 2 on it has no entry, and the fallback takes
  // over.
  return ['Bugün', 'Yarın'][days] ?? `${days} gün sonra`;
}

/**
 * The whole answer of the home screen. Parts built with card() carry a state; access, onboarding,
 * bugunDikkat and kartGorunur don't. A Zod object drops keys it doesn't know, so a new field must
 * be added here or it is lost in parsing. The counts of alerts and covenants are keyed by an enum,
 * for which Zod 4 demands every key: a class without entries needs a 0. scope and companyId aren't
 * checked against each other. Approval amounts are whole minor units, unlike the figures
 * elsewhere.
 */
export const overviewSummarySchema = z.object({
  asOf: text,
  scope: z.enum(['sirket', 'tum']),
  companyId: nullableText,
  companyCount: z.int(),
  access: z.object({ nakit: access, banka: access, analiz: access }),
  cash: card({
    accountCount: z.int(),
    /** Balances that are out of date or invalid. */
    excludedCount: z.int(),
    excludedNotes: z.array(text),
    byCurrency,
    tryEquivalent: z.object({ kasa: fig.nullable(), banka: fig.nullable(), total: fig, collections: fig }),
    collectionsFrom: text,
    collectionsTo: text,
    link,
    mizandan: trialBalanceCashSchema.nullable(),
  }),
  payments: card({
    cards: z.array(
      z.object({ days: z.int(), from: text, to: text, count: z.int(), byCurrency, tryEquivalent: fig }),
    ),
    overdueCount: z.int(),
    undatedCount: z.int(),
    link,
  }),
  forecast: card({
    forecast: z.object({
      asOf: text,
      horizonEnd: text,
      byCurrency: z.array(projection.extend({ currency: text })),
      tryEquivalent: projection,
      undatedPayments: z.int(),
      notes: z.array(text),
    }),
    link,
  }),
  limits: card({
    thresholds: z.object({ warn: text, breach: text, basis: text }),
    currencies: z.array(
      limitUsage.extend({
        currency: text,
        scope: z.enum(['grup', 'sirket']),
        banks: z.array(
          limitUsage.extend({
            bankId: text,
            name: text,
            stale: z.boolean(),
            conflicts: z.array(text),
            /** What has no room left, whatever the usage says: of a group's view a company's own limit. */
            fullLimits: z.array(text),
            /** On which the limit had to be renewed, and wasn't. */
            lapsedOn: nullableText,
            /** More was drawn after the report. */
            drawnSince: z.boolean(),
            link,
          }),
        ),
      }),
    ),
    link,
  }),
  maturities: card({
    items: z.array(
      z.object({
        id: text,
        kind: z.enum(MATURITY_KINDS),
        dueDate: text,
        /** The due date, or the working day after it. */
        payDay: text,
        title: text,
        companyId: text,
        bankId: nullableText,
        bankName: nullableText,
        currency: nullableText,
        amount: fig.nullable(),
        cashOutflow: z.boolean(),
        note: nullableText,
        sourceTable: nullableText,
        sourceId: nullableText,
      }),
    ),
    total: z.int(),
    link,
    taxDeadlines: z.array(taxDeadlineSchema),
    taxWindowDays: z.int(),
  }),
  alerts: card({
    total: fig,
    counts: z.record(z.enum(NOTIFICATION_KLASSES), z.int()),
    items: z.array(
      z.object({
        id: text,
        kind: text,
        category: text,
        categoryLabel: text,
        severity: text,
        title: text,
        body: nullableText,
        companyId: nullableText,
        dueDate: nullableText,
        link: link.nullable(),
        klass: z.enum(NOTIFICATION_KLASSES),
      }),
    ),
  }),
  approvals: card({
    pending: fig,
    prepared: z.int(),
    approved: z.int(),
    items: z.array(
      z.object({
        id: text,
        companyId: text,
        status: text,
        plannedDate: text,
        amountMinor: z.int(),
        currency: text,
        sourceLabel: text,
        description: nullableText,
      }),
    ),
    link,
  }),
  tasks: card({
    open: fig,
    overdue: z.int(),
    items: z.array(
      z.object({
        id: text,
        companyId: nullableText,
        companyName: nullableText,
        title: text,
        dueDate: nullableText,
        priority: z.enum(TASK_PRIORITIES),
        overdue: z.boolean(),
        assigneeName: nullableText,
        linkedLabel: nullableText,
      }),
    ),
    link: link.nullable(),
  }),
  analysis: card({
    items: z.array(
      z.object({
        companyId: text,
        companyName: text,
        /** The company has ended: nobody can mend its ratios. */
        isClosed: z.boolean(),
        runId: text,
        periodId: text,
        periodLabel: text,
        runNo: z.int(),
        finishedAt: nullableText,
        health: fig,
        confidence: fig,
        topMoves: z.array(
          z.object({ ratioCode: text, ratioName: text, move: text, estimatedGain: z.number() }),
        ),
        bands: z.array(z.object({ band: z.enum(BAND_ORDER), count: z.int() })),
        ratioCount: z.int(),
        calculatedCount: z.int(),
        link,
      }),
    ),
    analyzedCompanies: z.int(),
    totalCompanies: z.int(),
  }),
  covenants: card({
    total: fig,
    counts: z.record(z.enum([...COVENANT_RESULTS, 'olculmedi']), z.int()),
    items: z.array(
      z.object({
        covenantId: text,
        name: text,
        rule: text,
        bankName: nullableText,
        value: fig,
        result: z.enum([...COVENANT_RESULTS, 'olculmedi']),
      }),
    ),
    link,
  }),
  backup: card({
    lastAt: nullableText,
    lastKind: z.enum(BACKUP_KINDS).nullable(),
    verified: z.boolean(),
    autoEnabled: z.boolean(),
    reminderDue: z.boolean(),
    link,
  }),
  fx: card({
    rateDate: nullableText,
    source: z.enum(FX_SOURCES).nullable(),
    stale: z.boolean(),
    online: z.boolean(),
    rates: z.array(z.object({ currency: text, rate: fig })),
  }),
  /** Only owners and administrators set the program up. */
  onboarding: z
    .object({
      steps: z.array(
        z.object({
          id: z.enum([
            'donem',
            'veri',
            'analiz',
            'defter',
            'defter_ozeti',
            'parametre',
            'banka_nakit',
            'yedek',
          ]),
          title: text,
          done: z.boolean(),
          route: text,
          detail: nullableText.optional(),
        }),
      ),
      dismissed: z.boolean(),
    })
    .nullable(),
  bugunDikkat: findingsAttentionSchema,
  mevzuatBugun: card({
    tarih: text,
    /** The day's scan has run: without it no change doesn't mean that nothing changed. */
    tarandi: z.boolean(),
    sonTarama: nullableText,
    degisiklikSayisi: z.int(),
    acikEtki: z.int(),
    items: z.array(
      z.object({
        ad: text,
        belgeEtiketi: text,
        kartSayisi: z.int(),
        acikEtki: z.int(),
        /** Found by the day's scan, or a followed article with a change card. */
        kaynak: z.enum(['tarama', 'kart']),
      }),
    ),
    link,
  }),
  vergiTakvimi: card({
    pencereGun: z.int(),
    items: z.array(taxDeadlineSchema),
    bugunSayisi: z.int(),
    suzgec: nullableText,
    link,
  }),
  tesvik: card({
    /** The running records, one entry for each kind that the companies have. */
    counts: z.array(z.object({ label: text, count: z.int(), link })),
    /** The open deadlines, the nearest first. */
    items: z.array(
      z.object({
        id: text,
        title: text,
        companyId: nullableText,
        dueDate: nullableText,
        klass: z.enum(NOTIFICATION_KLASSES),
        link: link.nullable(),
      }),
    ),
    total: z.int(),
    link,
  }),
  veriSagligi: card({
    sirketSayisi: z.int(),
    sonAktarim: nullableText,
    bayatSayisi: z.int(),
    analizBekleyenSayisi: z.int(),
    link,
  }),
  /** The cards that the menu's configuration may take off the page. */
  kartGorunur: z.object({
    bugunDikkat: z.boolean(),
    mevzuatBugun: z.boolean(),
    vergiTakvimi: z.boolean(),
    tesvik: z.boolean(),
    veriSagligi: z.boolean(),
  }),
});
/**
 * limitStateText takes its parameter from this type by path, down to one bank of one currency, so
 * renaming or moving a field of the limits card shows up there when compiling.
 */
export type OverviewSummary = z.output<typeof overviewSummarySchema>;

/** What there is to say of a bank's limit beside its amounts. */
export const limitStateText = ({
  band,
  stale,
  conflicts,
  fullLimits,
  lapsedOn,
  drawnSince,
}: OverviewSummary['limits']['currencies'][number]['banks'][number]): string =>
  [
    band && USAGE_BAND_LABELS[band],
    ...fullLimits,
    lapsedOn && 'Yenileme tarihi geçti',
    drawnSince && 'Rapordan sonra kullanım var',
    stale && 'Findeks verisi eski',
    conflicts.length && 'Kayıtlar çelişiyor',
  ]
    .filter(Boolean)
    .join(', ');
