// A calculation file of a technopark's exemption as its screen shows it.
import type { InputOf } from '#shared/contracts/define.ts';
import type { TeknokentIstisnaView, teknokentIstisna } from '#shared/contracts/tesvik/teknokent/views.ts';
import type { Steps } from '#shared/data/steps.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { sortedMissing, sortedUses } from '#shared/parametre/uses.ts';
import type { TgbTaxEffect } from '#shared/tesvik/teknokent/tax-effect.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatMoneyMinor, formatTRY } from '#shared/text/display.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { tgbCalculations } from '../../../db/schema/index.ts';
import {
  listTgbCalculations,
  listTgbPoolLines,
  type TgbCalculationRow,
} from '../../../db/stores/tesvik/teknokent/records.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { requireOwned } from '../../../router/guards.ts';
import { missedDuties } from '../../girisim/missed-duty.ts';
import { buildIstisna, type Istisna } from './calculation.ts';
import { exemptionDuty, exemptYear, yearToInvestFor } from './year-duty.ts';

/**
 * The keys must be columns of the calculation row, because `emptyAmounts` reads the row by them.
 * The labels go into its Turkish sentence in this order.
 */
const OPTIONAL_AMOUNTS = {
  kkegMinor: 'kanunen kabul edilmeyen gider',
  pastLossesMinor: 'geçmiş yıl zararı',
  otherNonDeductibleMinor: 'asgari vergiden düşülmeyen diğer istisna',
  otherDeductibleMinor: 'asgari vergiden düşülen diğer istisna',
} as const;

/** An amount left empty takes no part in the tax; the user should know that. */
function emptyAmounts(file: TgbCalculationRow): string[] {
  // Only null counts as empty. With `kkegMinor` null and `pastLossesMinor` 0, just "kanunen kabul
  // edilmeyen gider" is named, since a typed 0 is an answer.
  const names = Object.entries(OPTIONAL_AMOUNTS).flatMap(([field, name]) =>
    file[field as keyof typeof OPTIONAL_AMOUNTS] === null ? [name] : [],
  );
  // Without a book profit there is no note here; `nextOf` asks for the profit instead.
  return file.bookProfitMinor !== null && names.length
    ? [`Vergi etkisi şunlar yokmuş gibi hesaplandı: ${names.join(', ')}. Varsa hesap dosyasına yazın.`]
    : [];
}

/**
 * `normal` and `exempt` are whole calculation runs, not figures, so they are split off before the
 * rest goes through `figuresToDto`.
 */
function taxDto({ normal, exempt, ...effect }: TgbTaxEffect) {
  // Either run can be null. Its steps then become an empty list and the parameters come from the
  // other run alone; with both null, `unverified` is false.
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

type Request = InputOf<typeof teknokentIstisna>;

/**
 * Gives null only when no id was asked for and the company has no active file. An id that can't be
 * used throws instead of falling back to another file.
 */
function chosenFile(
  ctx: HandlerContext,
  { companyId, calculationId, endedBy }: Request,
  files: readonly TgbCalculationRow[],
): TgbCalculationRow | null {
  if (!calculationId) {
    const active = files.filter(({ status }) => status === 'aktif');
    // Takes the first active file, in list order, that ended by `endedBy`. With `endedBy`
    // 2024-06-30 and files ending 2024-12-31 and 2024-03-31, the second is chosen; had neither
    // ended by then, the first would be.
    return active.find(({ periodTo }) => !endedBy || periodTo <= endedBy) ?? active[0] ?? null;
  }
  // Looked up by id and company rather than in `files`, which lacks archived ones by default, so
  // that an archived file gets its own message below.
  const file = requireOwned(ctx, tgbCalculations, { id: calculationId, companyId }, 'Hesap dosyası');
  if (file.status !== 'aktif') throw fieldError('calculationId', 'Hesap dosyası arşivde.');
  return file;
}

/**
 * A generator: `yield*` passes on the steps of the inner calculations, and the view is its return
 * value, there only once it has run to its end.
 */
export function* buildIstisnaView(
  ctx: HandlerContext,
  request: Request,
  today: string,
): Steps<TeknokentIstisnaView> {
  const { companyId, includeArchived } = request;
  const statuses = includeArchived ? [] : (['aktif'] as const);
  const files = [...listTgbCalculations(ctx.db, { companyIds: [companyId], statuses })];
  const file = chosenFile(ctx, request, files);
  const common = { asOf: today, files, file };
  // Must come before `buildIstisna`, which needs a file.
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
  const year = yearToInvestFor(ctx.db, file, today);
  // `&&` keeps the year's calculation from running at all when there is no year to invest for.
  const duty = year && exemptionDuty(ctx.db, yield* exemptYear(ctx.db, companyId, year), today);
  const missed = year
    ? missedDuties(ctx.db, { companyId, regime: 'tgb_4691', incomeYear: year.incomeYear }, today)
    : [];
  // The warnings about empty amounts depend on `taxEffect.normal`: without that run, no tax was
  // calculated that they could qualify. Pool lines follow the same `statuses` as the files.
  return {
    ...common,
    headline: headlineOf(file, istisna),
    attention: [
      ...(exemption.exemptIncome.status === 'kesin' ? [] : [exemption.exemptIncome.note ?? '']).filter(
        Boolean,
      ),
      ...istisna.notes,
      ...taxEffect.warnings,
      ...(taxEffect.normal ? emptyAmounts(file) : []),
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
  { periodFrom, periodTo, bookProfitMinor }: TgbCalculationRow,
  { exemption: { exemptIncome }, taxEffect: { effect } }: Istisna,
): string {
  const period = `${formatDate(periodFrom)} – ${formatDate(periodTo)}`;
  if (!exemptIncome.value) return `${period} istisna kazancı hesaplanamadı.`;
  // Used only when the effect has no value: a null profit means that input is missing, otherwise
  // the calculation itself gave no result.
  const unknown = bookProfitMinor === null ? 'vergi etkisi için bilgi eksik' : 'vergi etkisi hesaplanamadı';
  const tax = effect.value ? `vergi etkisi ${formatTRY(effect.value)}` : unknown;
  return `${period} istisna kazancı ${formatTRY(exemptIncome.value)}; ${tax}.`;
}

/**
 * Steps that don't apply are `false` and filtered out; the others add up, so one file can show all
 * three.
 */
export function nextOf({ bookProfitMinor }: TgbCalculationRow, { exemption, lossMinor }: Istisna): string[] {
  const steps = [
    exemption.open.length > 0 && `Tamamlayın: ${exemption.open.join(', ')}.`,
    bookProfitMinor === null && 'Hesap dosyasına ticari bilanço kârını yazın.',
    lossMinor > 0 &&
      `İstisnalı faaliyetin ${formatMoneyMinor(lossMinor)} zararını beyannamede "kanunen kabul edilmeyen gider" satırına ekleyin; bu zarar öteki kazançlardan düşülemez (KVK md. 5/3).`,
  ].filter((step) => typeof step === 'string');
  // Handing over to the tax return is suggested only when nothing above applies; a loss alone is
  // enough to replace it.
  return steps.length ? steps : ['Adımları kontrol edip istisna kazancı beyannameye aktarın.'];
}
