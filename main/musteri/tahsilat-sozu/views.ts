/*
 * Turns stored collection promises into the form that is shown, with their lateness, place in the
 * cash plan and possible duplicates, and counts them. planContext loads the company's data and
 * computes its plan; sozDto then looks things up in that result, so one context can serve a whole
 * list of the same company's rows. sozOzeti counts the finished views, so its figures agree with
 * the flags on them.
 */
import { z } from 'zod';
import { isPastDue } from '#shared/banka/kredi/product.ts';
import type { SozSayilari, TahsilatSozu } from '#shared/contracts/musteri/tahsilat-sozu.ts';
import { daysBetween } from '#shared/dates/iso-date.ts';
import { promisePlanState } from '#shared/musteri/promise-plan.ts';
import { TAHSILAT_SOZU_BU_HAFTA_GUN } from '#shared/musteri/promises.ts';
import { findPossibleDuplicates } from '#shared/nakit/promises/promise-duplicates.ts';
import { isOpenPromise, isPromiseItem } from '#shared/nakit/promises/promise-pool.ts';
import { planEndDate } from '#shared/nakitplan/plan.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { CollectionPromiseRow } from '../../db/stores/musteri/collection-promises.ts';
import { requestData } from '../../nakit/records/cash-data.ts';
import { computePlan } from '../../nakitplan/plan/compute.ts';
import type { HandlerContext } from '../../router/context.ts';

/**
 * A reason that is missing or isn't text becomes null and the entry stays, but without a date or
 * changedAt the entry fails to parse and readHistory drops it.
 */
const dateChangeSchema = z.object({
  date: z.string(),
  changedAt: z.string(),
  reason: z.string().nullable().catch(null),
});

/** The dates that a promise had before; what can't be read is passed over. */
export function readHistory(json: string) {
  const stored = parseJson(json);
  return Array.isArray(stored) ? stored.flatMap((entry) => dateChangeSchema.safeParse(entry).data ?? []) : [];
}

/** Where the company's promises stand in its thirteen-week plan, read from that plan itself. */
export function planContext(ctx: HandlerContext, companyId: string) {
  const data = requestData(ctx, companyId, planEndDate);
  const plan = computePlan(ctx.db, data, {
    includeProbable: true,
    includeFinancing: false,
    includeTaxCalendar: false,
  });
  // The plan names a line after its cash item, as kalem: and the item's id, while sozDto asks by
  // promise. The `lines` map below bridges the two through linkedId; a promise without a plan line
  // gets undefined there and so shows no week.
  const linesById = new Map(plan.lines.map((line) => [line.id, line]));
  return {
    asOf: data.asOf,
    planEnd: plan.endDate,
    itemsById: new Map(data.cashflowItems.map((item) => [item.id, item])),
    lines: new Map(
      data.cashflowWithPromises
        .filter(isPromiseItem)
        .map(({ id, linkedId }) => [linkedId, linesById.get(`kalem:${id}`)]),
    ),
    reducing: data.promiseMerge.reducingPromiseIds,
    duplicates: Map.groupBy(
      findPossibleDuplicates(data.cashflowWithPromises, data.cheques),
      ({ promiseId }) => promiseId,
    ),
  };
}

export function sozDto(
  row: CollectionPromiseRow,
  { asOf, planEnd, itemsById, lines, reducing, duplicates }: ReturnType<typeof planContext>,
): TahsilatSozu {
  const { id, stage, amountMinor, collectedMinor } = row;
  const open = row.status === 'aktif' && isOpenPromise(row);
  // Negative once the day has passed: promised for the 9th and seen on the 15th it is -6, shown as
  // 6 days late. A Saturday promise seen on Monday gives -2 without being past due, so it still
  // falls under buHafta.
  const daysLeft = daysBetween(asOf, row.promisedDate) ?? 0;
  const gecikti = open && isPastDue(row.promisedDate, asOf);
  // kalanMinor is filled for a short collection alone: 600,00 of 700,00 leaves 100,00, while a
  // full or larger payment gives null. A closed or archived promise is never late and has
  // planDurumu 'kapali'.
  return {
    ...row,
    musteriId: row.customerId,
    unvan: row.counterpartyName,
    alacakTuru: row.receivableKind,
    alacakNo: row.receivableRef,
    kalemId: row.linkedCashflowItemId,
    kalemBasligi: itemsById.get(row.linkedCashflowItemId ?? '')?.title ?? null,
    para: row.currency,
    tarih: row.promisedDate,
    ilkTarih: row.originalPromisedDate,
    tarihGecmisi: readHistory(row.dateHistoryJson).map(({ date, changedAt, reason }) => ({
      tarih: date,
      degisiklik: changedAt,
      neden: reason,
    })),
    tutarMinor: amountMinor,
    kanal: row.channel,
    kisi: row.contactName,
    asama: stage,
    tahsilTarihi: row.collectedDate,
    tahsilMinor: collectedMinor,
    kalanMinor:
      stage === 'tahsil_edildi' && collectedMinor !== null && collectedMinor < amountMinor
        ? amountMinor - collectedMinor
        : null,
    kapanisNedeni: row.closeReason,
    gecikti,
    buHafta: open && !gecikti && daysLeft < TAHSILAT_SOZU_BU_HAFTA_GUN,
    gecikmeGun: gecikti ? -daysLeft : null,
    planDurumu: open ? promisePlanState(row, asOf, planEnd, itemsById) : 'kapali',
    planHaftasi: lines.get(id)?.week ?? null,
    dusenKalem: reducing.has(id),
    olasiCift: duplicates.get(id) ?? [],
  };
}

export function sozOzeti(promises: readonly TahsilatSozu[]): SozSayilari {
  // Archived promises are in none of the counts. The counts overlap and can't be added up: an
  // overdue promise is in both acik and gecikmis.
  const countOf = (holds: (promise: TahsilatSozu) => boolean) =>
    promises.filter((promise) => promise.status === 'aktif' && holds(promise)).length;
  return {
    acik: countOf(({ asama }) => isOpenPromise({ stage: asama })),
    gecikmis: countOf(({ gecikti }) => gecikti),
    buHafta: countOf(({ buHafta }) => buHafta),
    ertelendi: countOf(({ asama }) => asama === 'ertelendi'),
    tahsilEdildi: countOf(({ asama }) => asama === 'tahsil_edildi'),
    tutulmadi: countOf(({ asama }) => asama === 'tutulmadi'),
    planda: countOf(({ planDurumu }) => planDurumu === 'planda'),
    planDisiGecmis: countOf(({ planDurumu }) => planDurumu === 'gecmis'),
    ciftUyarisi: countOf(({ olasiCift }) => olasiCift.length > 0),
  };
}
