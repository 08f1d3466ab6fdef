/*
 * Computes an investment analysis, saves it as a versioned case and changes the status of saved
 * cases. The work is split in two: computeCase awaits the calculations, and saveCase then takes
 * their outcome as its third argument, checks the request and writes, awaiting nothing itself.
 * Beside input and results a save keeps a basis, the figures that the company's records give at
 * that moment, against which a later reading can be compared. Feasibility projects also get their
 * cash flows as separate rows.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import type { yatirimDurum, yatirimKaydet } from '#shared/contracts/karar/yatirim.ts';
import { ENGINE_VERSION } from '#shared/data/versions.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import type { Analysis } from '#shared/karar/yatirim/analysis/inputs.ts';
import type {
  ResultOfKind,
  ScenarioComparison,
  SensitivityResult,
  YatirimResult,
} from '#shared/karar/yatirim/analysis/results.ts';
import { FLOW_ITEMS, type ScenarioKind } from '#shared/karar/yatirim/kinds.ts';
import { D } from '#shared/money/decimal.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { basisJson } from '#shared/money/settled.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { saveWithHistory } from '../../db/history/save.ts';
import { investmentCases } from '../../db/schema/index.ts';
import { type InvestmentFlow, insertInvestmentCashflows } from '../../db/stores/karar/investment-cases.ts';
import type { HandlerContext } from '../../router/context.ts';
import { assertCanEdit, auditRecord, changeStatus, requireActiveCompany } from '../../router/guards.ts';
import { faultless } from '../kayitli/stored.ts';
import { computeAnalysis, requireCase, requireLegacyTrial, toCaseDto } from './cases.ts';
import { onProject } from './project.ts';
import { basisOfCase } from './settled.ts';

const TABLE = 'investment_cases';

type Request = InputOf<typeof yatirimKaydet>;

/** Everything that a case keeps of an analysis. */
interface ComputedCase {
  result: YatirimResult;
  /**
   * Null for the other tools, for a result with errors, and for a project that gives neither a
   * kotu nor an iyi scenario.
   */
  scenario: ScenarioComparison | null;
  sensitivity: SensitivityResult | null;
}

export async function computeCase(ctx: HandlerContext, analysis: Analysis): Promise<ComputedCase> {
  const result = await computeAnalysis(ctx, analysis);
  // A result with errors comes back without the two further project runs; faultlessCase refuses it
  // later, inside saveCase.
  if (analysis.kind !== 'fizibilite' || result.errors.length)
    return { result, scenario: null, sensitivity: null };
  const { input } = analysis;
  const scenario = input.scenario?.kotu || input.scenario?.iyi ? await onProject('senaryo', { input }) : null;
  return { result, scenario, sensitivity: await onProject('hassasiyet', { input }) };
}
/** One with errors is refused. */
export const faultlessCase = ({ result, scenario, sensitivity }: ComputedCase): ComputedCase => ({
  result: faultless(result),
  scenario: scenario && faultless(scenario),
  sensitivity: sensitivity && faultless(sensitivity),
});

function cashflowRows(
  { rows }: ResultOfKind<'fizibilite'>,
  comparison: ScenarioComparison | null,
): InvestmentFlow[] {
  // A null amount becomes 0 minor units, which the filter on the items below then drops.
  const flow = (scenario: ScenarioKind, period: number, amountKind: string, amount: string | null) => ({
    scenario,
    period,
    amountKind,
    amountMinor: decimalToMinor(D(amount ?? 0)),
  });
  // The base scenario keeps its non-zero items and its net flow even at 0, so each period has at
  // least one row. Other scenarios keep net flows only, and the position in flows is the period
  // number, starting at 0. In the service test the sample yields 18 rows with its scenarios and 6
  // without, so 12 are net flows of the others.
  return [
    ...rows.flatMap((row) => [
      ...FLOW_ITEMS.map((item) => flow('baz', row.period, item, row[item])).filter(
        ({ amountMinor }) => amountMinor,
      ),
      flow('baz', row.period, 'net', row.net),
    ]),
    ...(comparison?.scenarios ?? [])
      .filter(({ kind }) => kind !== 'baz')
      .flatMap(({ kind, flows }) => flows.map((amount, period) => flow(kind, period, 'net', amount))),
  ];
}

function caseToUpdate(ctx: HandlerContext, { id, version, analysis, companyId }: Request) {
  if (!id) return null;
  // Asked only when an id is given: a user who may create but not edit can still save a new case.
  assertCanEdit(ctx);
  const row = requireCase(ctx, id);
  if (!version) throw new ZvError('DOGRULAMA', 'Güncelleme için dosyanın sürüm bilgisi gereklidir.');
  if (analysis.kind !== row.kind)
    throw new ZvError(
      'DOGRULAMA',
      'Kayıtlı dosyanın aracı değiştirilemez; farklı bir araç için yeni dosya oluşturun.',
    );
  if (companyId !== row.companyId)
    throw new ZvError(
      'DOGRULAMA',
      'Dosyanın bağlı olduğu şirket değiştirilemez; gerekiyorsa yeni dosya oluşturun.',
    );
  // The caller's version replaces the stored one, so saveWithHistory can notice that someone else
  // saved in between. Returning the row's own version would let an old screen overwrite newer
  // work.
  return { ...row, version };
}

export function saveCase(request: Request, ctx: HandlerContext, computed: ComputedCase) {
  const { companyId, title, note, analysis } = request;
  const before = caseToUpdate(ctx, request);
  if (companyId) requireActiveCompany(ctx, companyId);
  if (request.sourceTrialId)
    requireLegacyTrial(ctx, request.sourceTrialId, 'Kaynak Yatırım Değerlendirme kaydı');
  // Refusal comes before the first write, so a faulty result leaves neither a case nor flows
  // behind.
  const { result, scenario, sensitivity } = faultlessCase(computed);

  const { kind, input } = analysis;
  // An update that names no source trial keeps the one already recorded.
  const sourceTrialId = request.sourceTrialId ?? before?.sourceTrialId ?? null;
  const values = {
    companyId,
    kind,
    title,
    note,
    sourceTrialId,
    currency: input.currency,
    engineVersion: ENGINE_VERSION,
    inputJson: canonicalJson(input),
    resultJson: canonicalJson(result),
    basisJson: basisJson(basisOfCase(ctx, companyId, input)),
    scenarioJson: scenario && canonicalJson(scenario),
    sensitivityJson: sensitivity && canonicalJson(sensitivity),
    sourcesJson: input.suggestions.length ? canonicalJson(input.suggestions) : null,
  };
  const row = before
    ? saveWithHistory(
        investmentCases,
        { ...values, id: before.id, version: before.version },
        ctx.repo,
        'Yatırım dosyası güncellendi',
      )
    : saveWithHistory(investmentCases, values, ctx.repo, 'Yatırım dosyası kaydedildi');
  // The flows go in with the row just saved, so each version has its own set and those of earlier
  // versions stay readable.
  if (result.kind === 'fizibilite') insertInvestmentCashflows(ctx.repo, row, cashflowRows(result, scenario));
  auditRecord(ctx, {
    table: TABLE,
    id: row.id,
    companyId,
    before: before ? { title: before.title, version: before.version } : undefined,
    after: { kind, title, version: row.version, headline: result.card.headline.figure.value, sourceTrialId },
  });
  return toCaseDto(ctx, row);
}

export function setCaseStatus({ id, ...change }: InputOf<typeof yatirimDurum>, ctx: HandlerContext) {
  const before = requireCase(ctx, id);
  const { companyId } = before;
  // Only activation needs an active company; a case of an inactive one can still be archived.
  if (companyId && change.status === 'aktif') requireActiveCompany(ctx, companyId);
  const row = changeStatus(ctx, investmentCases, before, change, ['aktif']);
  auditRecord(ctx, {
    table: TABLE,
    id,
    companyId,
    reason: change.reason,
    before: { status: before.status },
    after: { status: row.status },
  });
  return toCaseDto(ctx, row);
}
