import type { InputOf } from '#shared/contracts/define.ts';
import type { TeknokentIstisnaView, teknokentIstisna } from '#shared/contracts/tesvik/teknokent/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { monthEnd } from '#shared/dates/months.ts';
import { meets } from '#shared/dates/span.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { noSurerThan } from '#shared/money/combine.ts';
import { type Decimal, ONE, ZERO } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { sortedMissing, sortedUses } from '#shared/parametre/uses.ts';
import { type ArisingDuty, arisingDuty } from '#shared/tesvik/girisim/arising.ts';
import {
  computeExemption,
  type ExemptionCost,
  type ExemptionRevenue,
} from '#shared/tesvik/teknokent/exemption.ts';
import { qualifiedRatio, splitByKey } from '#shared/tesvik/teknokent/keys.ts';
import { type TgbTaxEffect, tgbTaxEffect } from '#shared/tesvik/teknokent/tax-effect.ts';
import { exemptSpan } from '#shared/tesvik/teknokent/window.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { identityKey } from '#shared/text/folding.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import type { Db } from '../../db/connection.ts';
import { tgbCalculations } from '../../db/schema/index.ts';
import { companyYears, lawDayOfDays } from '../../db/stores/sirket/fiscal-years.ts';
import {
  hasEarlierAssets,
  listTgbExpenses,
  listTgbRevenues,
  type TgbExpenseLine,
} from '../../db/stores/tesvik/teknokent/lines.ts';
import {
  listTgbCalculations,
  listTgbPoolLines,
  listTgbRegistrations,
  type TgbCalculationRow,
  zoneReader,
} from '../../db/stores/tesvik/teknokent/records.ts';
import { legalParameterSet } from '../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../router/context.ts';
import { requireOwned } from '../../router/guards.ts';
import { entryDays } from '../destek/entry-days.ts';
import { lastByProject, unbookedStaffCosts } from '../destek/staff-costs.ts';
import { missedDuties } from '../girisim/missed-duty.ts';
import { recordedDuty } from '../girisim/recorded.ts';
import { deductedInZone, repeatedInvoices } from '../uses.ts';
import { scopeReader } from './project.ts';

const costOf = (
  { amountMinor, kind, capitalizedOn, attribution }: TgbExpenseLine,
  repeated: string | null,
  periodTo: string,
): ExemptionCost => ({
  amountMinor,
  repeated,
  isAsset: kind === 'varlik' || capitalizedOn !== null,
  isUnfinished: capitalizedOn !== null && capitalizedOn > periodTo,
  costClass: attribution?.costClass ?? null,
  treatment: attribution?.treatment ?? null,
  keyNumerator: attribution?.keyNumerator ?? null,
  keyDenominator: attribution?.keyDenominator ?? null,
  keyRationale: attribution?.keyRationale ?? null,
});

/** Projects share an invoice by their keys as long as they take no more than all of it; under one project it stands once. */
function sharedInvoices(): (line: TgbExpenseLine) => boolean {
  const taken = new Map<string, { share: Decimal; projects: ReadonlySet<string> }>();
  return ({ documentNo, amountMinor, projectId, attribution }) => {
    const invoice = identityKey(documentNo ?? '', String(amountMinor));
    const before = taken.get(invoice) ?? { share: ZERO, projects: new Set() };
    const own =
      attribution?.treatment === 'vergiye_tabi'
        ? ZERO
        : (attribution?.treatment === 'ortak' && splitByKey(amountMinor ?? 0, attribution)?.share) || ONE;
    const share = before.share.plus(own);
    taken.set(invoice, { share, projects: new Set([...before.projects, projectId]) });
    return !before.projects.has(projectId) && share.lte(ONE);
  };
}

/** The exempt income of a calculation file and what it saves, from the records as they stand. */
export function* buildIstisna(db: Db, file: TgbCalculationRow) {
  const companyIds = [file.companyId];
  const { set } = legalParameterSet(db);
  const judge = scopeReader(db, { companyIds });
  const revenues: ExemptionRevenue[] = [];
  const exemptProjects = new Set<string>();
  const expenses: ExemptionCost[] = [];
  const staffExpenses: { projectId: string; expenseDate: string }[] = [];
  const [repeatsRevenue, repeatsExpense] = [repeatedInvoices(), repeatedInvoices()];
  const isShared = sharedInvoices();
  const zoneOn = zoneReader(db, { companyIds });
  /** Whoever moves within a month has two zones in it. */
  const bears = (projectId: string, from: string, to = from) =>
    [from, to].some((day) => {
      const zone = zoneOn(projectId, day);
      return !zone || meets(exemptSpan(zone), { from, to });
    });
  const months = entryDays(db, file.companyId, { from: file.periodFrom, to: file.periodTo });
  for (const days of months) {
    for (const line of listTgbRevenues(db, { companyIds, ...days })) {
      const judged = judge(line);
      const isExempt = judged?.result.outcome === 'kapsamda';
      if (isExempt) exemptProjects.add(line.projectId);
      revenues.push({
        amountMinor: line.amountMinor,
        outcome: judged?.result.outcome ?? null,
        ratio: judged?.ip?.ratioRequired ? qualifiedRatio(judged.ip).ratio : null,
        repeated: isExempt ? repeatsRevenue({ ...line, day: line.revenueDate }) : null,
      });
    }
    yield;
    for (const line of listTgbExpenses(db, { companyIds, ...days })) {
      if (!bears(line.projectId, line.expenseDate)) continue;
      const repeated = repeatsExpense({ ...line, day: line.expenseDate });
      expenses.push(costOf(line, isShared(line) ? null : repeated, file.periodTo));
      if (line.kind === 'personel' && line.attribution) staffExpenses.push(line);
    }
    yield;
  }
  const registrations = listTgbRegistrations(db, { companyIds, statuses: ['aktif'] });
  const staffCosts = yield* unbookedStaffCosts(db, {
    companyId: file.companyId,
    projectIds: registrations.map(({ projectId }) => projectId),
    days: months,
    counts: (projectId, month) => bears(projectId, `${month}-01`, monthEnd(month)),
    booked: lastByProject(staffExpenses),
  });
  const lawDay = lawDayOfDays(db, file.companyId, { from: file.periodFrom, to: file.periodTo });
  const pool = listTgbPoolLines(db, [file.id]);
  const exemption = computeExemption({
    lawDay,
    revenues,
    expenses,
    pool,
    staffCosts,
    hasEarlierAssets: hasEarlierAssets(db, file.companyId, file.periodFrom),
    set,
  });
  yield;
  const { exemptIncome } = exemption;
  const year = Number(lawDay.slice(0, 4));
  const exemptIncomeMinor = exemptIncome.value && decimalToMinor(exemptIncome.value);
  const { earnings } = exemption;
  const lossMinor =
    exemptIncome.value?.isZero() && earnings.value?.isNegative() ? -decimalToMinor(earnings.value) : 0;
  const taxEffect = tgbTaxEffect({ ...file, year, exemptIncomeMinor, lossMinor }, set);
  const days = { from: file.periodFrom, to: file.periodTo };
  return {
    exemption,
    lossMinor,
    otherReliefs: deductedInZone(db, file.companyId, days, exemptProjects),
    // An effect of an exemption that isn't exact is no more exact than it.
    taxEffect: {
      ...taxEffect,
      exemptTax: noSurerThan(exemptIncome, taxEffect.exemptTax),
      effect: noSurerThan(exemptIncome, taxEffect.effect),
    },
  };
}
export type Istisna =
  ReturnType<typeof buildIstisna> extends Generator<unknown, infer Result> ? Result : never;

const OPTIONAL_AMOUNTS = {
  kkegMinor: 'kanunen kabul edilmeyen gider',
  pastLossesMinor: 'geçmiş yıl zararı',
  otherNonDeductibleMinor: 'asgari vergiden düşülmeyen diğer istisna',
  otherDeductibleMinor: 'asgari vergiden düşülen diğer istisna',
} as const;

/** An amount left empty takes no part in the tax; the user should know that. */
function emptyAmounts(file: TgbCalculationRow): string[] {
  const names = Object.entries(OPTIONAL_AMOUNTS).flatMap(([field, name]) =>
    file[field as keyof typeof OPTIONAL_AMOUNTS] === null ? [name] : [],
  );
  return file.bookProfitMinor !== null && names.length
    ? [`Vergi etkisi şunlar yokmuş gibi hesaplandı: ${names.join(', ')}. Varsa hesap dosyasına yazın.`]
    : [];
}

function taxDto({ normal, exempt, ...effect }: TgbTaxEffect) {
  const runs = [normal, exempt].filter((run) => run !== null);
  return {
    ...figuresToDto(effect),
    normalSteps: normal?.adimlar ?? [],
    exemptSteps: exempt?.adimlar ?? [],
    parameters: {
      parameters: sortedUses(runs.flatMap(({ parametreler }) => parametreler)),
      missingParameters: sortedMissing(
        runs.flatMap(({ eksikParametreler, asOf }) => eksikParametreler.map(({ code }) => ({ code, asOf }))),
      ),
      unverified: runs.some(({ dogrulanmali }) => dogrulanmali),
    },
  };
}

/** The year whose whole exemption a file works out. */
export function dutyYear(db: Db, { companyId, periodFrom, periodTo }: TgbCalculationRow): number | null {
  const years = companyYears(db, companyId);
  const { startDate, endDate } = years.fiscalYearAt(periodTo);
  if (periodFrom !== startDate || periodTo !== endDate) return null;
  // By its name, as the recorded duty has it.
  return years.numberedFrom(Number(endDate.slice(0, 4))).numberOf(endDate);
}

/** Law 4691 add. art. 3: a yearly exemption obliges to invest a part of it. */
export function exemptionDuty(
  db: Db,
  file: TgbCalculationRow,
  exempt: Decimal | null,
  today: string,
): (ArisingDuty & { incomeYear: number }) | null {
  const incomeYear = exempt && dutyYear(db, file);
  if (!exempt || incomeYear === null) return null;
  const benefit = {
    regime: 'tgb_4691',
    label: `${incomeYear} teknokent istisnası`,
    incomeYear,
    yearEnd: file.periodTo,
    amountMinor: decimalToMinor(exempt),
  } as const;
  const { set } = legalParameterSet(db);
  const recorded = recordedDuty(db, file.companyId, benefit, { set, today });
  const duty = arisingDuty(benefit, set, today, recorded);
  return duty && { ...duty, incomeYear };
}

type Request = InputOf<typeof teknokentIstisna>;

function chosenFile(
  ctx: HandlerContext,
  { companyId, calculationId }: Request,
  files: readonly TgbCalculationRow[],
): TgbCalculationRow | null {
  if (!calculationId) return files.find(({ status }) => status === 'aktif') ?? null;
  const file = requireOwned(ctx, tgbCalculations, { id: calculationId, companyId }, 'Hesap dosyası');
  if (file.status !== 'aktif') throw fieldError('calculationId', 'Hesap dosyası arşivde.');
  return file;
}

export function* buildIstisnaView(
  ctx: HandlerContext,
  request: Request,
  today: string,
): Steps<TeknokentIstisnaView> {
  const { companyId, includeArchived } = request;
  const statuses = includeArchived ? [] : (['aktif'] as const);
  const files = listTgbCalculations(ctx.db, { companyIds: [companyId], statuses });
  const file = chosenFile(ctx, request, files);
  const common = { asOf: today, files, file };
  if (!file)
    return {
      ...common,
      headline: 'İstisna hesap dosyası yok.',
      attention: [],
      next: ['Dönemin hesap dosyasını ticari kârıyla açın.'],
      poolLines: [],
      exemption: null,
      taxEffect: null,
    };
  const istisna = yield* buildIstisna(ctx.db, file);
  const { exemption, taxEffect } = istisna;
  const duty = exemptionDuty(ctx.db, file, exemption.exemptIncome.value, today);
  const incomeYear = dutyYear(ctx.db, file);
  const missed =
    incomeYear === null ? [] : missedDuties(ctx.db, { companyId, regime: 'tgb_4691', incomeYear }, today);
  return {
    ...common,
    headline: headlineOf(file, istisna),
    attention: [
      ...(exemption.exemptIncome.status === 'kesin' ? [] : [exemption.exemptIncome.note ?? '']).filter(
        Boolean,
      ),
      ...istisna.otherReliefs,
      ...taxEffect.warnings,
      ...emptyAmounts(file),
      ...(duty ? [duty.text] : []),
      ...missed.map(({ text }) => text),
    ],
    next: nextOf(file, istisna),
    poolLines: listTgbPoolLines(ctx.db, [file.id], statuses),
    exemption: figuresToDto(exemption),
    taxEffect: taxDto(taxEffect),
  };
}

function headlineOf(
  { periodFrom, periodTo }: TgbCalculationRow,
  { exemption: { exemptIncome }, taxEffect: { effect } }: Istisna,
): string {
  const period = `${formatDate(periodFrom)} – ${formatDate(periodTo)}`;
  if (!exemptIncome.value) return `${period} istisna kazancı hesaplanamadı.`;
  const tax = effect.value ? `vergi etkisi ${formatTRY(effect.value)}` : 'vergi etkisi için bilgi eksik';
  return `${period} istisna kazancı ${formatTRY(exemptIncome.value)}; ${tax}.`;
}

export function nextOf({ bookProfitMinor }: TgbCalculationRow, { exemption, lossMinor }: Istisna): string[] {
  const steps = [
    exemption.open.length > 0 && `Tamamlayın: ${exemption.open.join(', ')}.`,
    bookProfitMinor === null && 'Hesap dosyasına ticari bilanço kârını yazın.',
    lossMinor > 0 &&
      `İstisnalı faaliyetin ${formatMoneyMinor(lossMinor)} zararını beyannamede "kanunen kabul edilmeyen gider" satırına ekleyin; bu zarar öteki kazançlardan düşülemez (KVK md. 5/3).`,
  ].filter((step) => typeof step === 'string');
  return steps.length ? steps : ['Adımları kontrol edip istisna kazancı beyannameye aktarın.'];
}
