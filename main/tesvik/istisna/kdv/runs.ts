/*
 * Judges, saves and lists VAT exemption results. evaluateRun returns a judgement without storing
 * it, while saveRun repeats the evaluation from the input and stores that input, the result as a
 * snapshot and the machines bought. readRuns goes the other way: it loads runs with their
 * machines, works out the watch for a given day and gathers notes on certificates, projects,
 * changed legal values and repeated machines, for both the list and the report. Reading doesn't
 * rewrite stored figures; a result that no longer holds only raises a note.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  istisnaKdvDegerlendir,
  istisnaKdvKaydet,
  istisnaKdvKayitlari,
  KdvRun,
  KdvRunList,
} from '#shared/contracts/tesvik/istisna/kdv.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import type { Decimal } from '#shared/money/decimal.ts';
import type { Figure } from '#shared/money/figure.ts';
import { decimalToMinor } from '#shared/money/minor.ts';
import { basisJson, outdatedBy } from '#shared/money/settled.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { ISTISNA_KATALOG_SURUMU } from '#shared/tesvik/istisna/catalogue.ts';
import { evaluateKdvInput } from '#shared/tesvik/istisna/kdv/evaluate.ts';
import { takesMachines, watchedExemptions } from '#shared/tesvik/istisna/kdv/exempt-machines.ts';
import type { KdvWizardInput } from '#shared/tesvik/istisna/kdv/input.ts';
import { kdvNotes, type RunCertificate } from '#shared/tesvik/istisna/kdv/notes.ts';
import {
  type KdvResultDto,
  type KdvWizardResult,
  kdvResultSchema,
} from '#shared/tesvik/istisna/kdv/result.ts';
import { CERTIFICATE_WIZARDS, type M13RecipientKind } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { type ExemptionNotes, emptyNotes } from '#shared/tesvik/istisna/notes.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatTRY } from '#shared/text/display.ts';
import { identityKey } from '#shared/text/folding.ts';
import { topla } from '#shared/vergi/hesap/arithmetic.ts';
import { type CertificateLife, purchaseSpan, spendingEnd } from '#shared/vergi/tesvik/certificate-life.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { figuresToDto, toFigureDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../../db/connection.ts';
import { istisnaKdvMachines, istisnaKdvRuns } from '../../../db/schema/index.ts';
import {
  isNamedByKdvRun,
  type KdvMachineRow,
  type KdvRunRow,
  listIstisnaKdvMachines,
  listIstisnaKdvRuns,
} from '../../../db/stores/tesvik/istisna/kdv.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../../router/guards.ts';
import { upsert } from '../../../router/records.ts';
import { livesOf, type RecordedLife } from '../../yatirim/lives.ts';
import { linkLabels, requireCertificate, requireProject } from '../links.ts';
import { type ProjectLaw, projectDays } from '../project-days.ts';
import {
  inputOf,
  judgedPurchase,
  MACHINE_ADDED,
  machineDto,
  machineLinesOf,
  NO_MACHINES,
  withToldEvent,
} from './machines.ts';

/**
 * The context's today is passed here, not the date in the input. outdatedRun makes the same
 * evaluation with the run's calcDate in that place.
 */
const evaluate = (ctx: HandlerContext, input: KdvWizardInput): KdvWizardResult =>
  evaluateKdvInput(input, legalParameterSet(ctx.db).set, todayOf(ctx));

export const evaluateRun = ({ input }: InputOf<typeof istisnaKdvDegerlendir>, ctx: HandlerContext) =>
  figuresToDto(evaluate(ctx, input));

/**
 * A Decimal is an object and so truthy even at zero: 0 is converted like any other sum, and only
 * null passes through as unknown.
 */
const minorOf = ({ value }: Figure) => value && decimalToMinor(value);

/**
 * The keys are column names, since saveRun spreads them into the row. Columns and snapshot come
 * from one result and so agree.
 */
const amountsOf = (result: KdvWizardResult) => ({
  exemptBaseMinor: minorOf(result.exemptBase),
  taxableBaseMinor: minorOf(result.taxableBase),
  calculatedVatMinor: minorOf(result.calculatedVat),
  loadedVatMinor: minorOf(result.loadedVat),
  deductibleVatMinor: minorOf(result.deductibleVat),
  carryForwardMinor: minorOf(result.carryForwardVat),
  refundEvalMinor: minorOf(result.refundEvaluationVat),
});

type Saved = InputOf<typeof istisnaKdvKaydet>;

/**
 * Comes after the evaluation because takesMachines needs the judged result. openMachineRun puts
 * the same question to a stored run when a machine is added later.
 */
function assertFits({ machines, certificateId }: Saved, result: KdvWizardResult): void {
  if (machines.length && !takesMachines(result)) throw fieldError('machines', NO_MACHINES);
  if (certificateId && !CERTIFICATE_WIZARDS.includes(result.wizard))
    throw fieldError(
      'certificateId',
      'Yatırım teşvik belgesi yalnız 13/d ve ithalat sihirbazı kayıtlarına bağlanır.',
    );
}

/** Keeps a result for good: a new calculation is a new run. */
export function saveRun(saved: Saved, ctx: HandlerContext) {
  // What remains in values goes into the row first, so the computed fields win wherever names
  // meet.
  const { companyId, input, machines, periodKey, ...values } = saved;
  requireActiveCompany(ctx, companyId);
  // A result is corrected by saving it anew, and keeps what it names, cancelled or archived since.
  const isKept = (link: 'projectId' | 'certificateId') =>
    values[link] !== null && isNamedByKdvRun(ctx.db, companyId, link, values[link]);
  // A link that a run of this company already names skips the check; otherwise a result couldn't
  // be saved anew once its project was archived.
  if (!isKept('projectId')) requireProject(ctx, companyId, values.projectId);
  if (!isKept('certificateId')) requireCertificate(ctx, companyId, values.certificateId);
  // Evaluation and checks come before the first write, so a refused input leaves no run behind.
  const result = evaluate(ctx, input);
  assertFits(saved, result);
  const { wizard, verdict, status } = result;
  const reason = 'KDV sihirbazı sonucu kaydedildi';
  // No id is passed, so this adds a run. Without a period the month of the transaction is taken:
  // 2024-03-15 is cut to its first 7 characters, 2024-03.
  const run = upsert(
    ctx,
    istisnaKdvRuns,
    {},
    {
      ...values,
      ...amountsOf(result),
      wizard,
      calcDate: input.date,
      periodKey: periodKey ?? input.date.slice(0, 'yyyy-mm'.length),
      inputJson: canonicalJson(input),
      snapshotJson: canonicalJson(figuresToDto(result)),
      basisJson: basisJson({}),
      verdict,
      resultStatus: status,
      catalogVersion: ISTISNA_KATALOG_SURUMU,
    },
    { companyId },
    { created: reason, updated: reason },
  );
  // Follows the run because each machine carries its id. If the input tells of a sale on
  // 2024-05-10 and no machine has an event yet, one bought on 2024-04-01 takes it over and one
  // bought on 2024-06-01 doesn't.
  for (const machine of withToldEvent(machines, input))
    upsert(
      ctx,
      istisnaKdvMachines,
      {},
      machine,
      { companyId, runId: run.id },
      { created: MACHINE_ADDED, updated: MACHINE_ADDED },
    );
  auditRecord(ctx, {
    table: getTableName(istisnaKdvRuns),
    id: run.id,
    companyId,
    after: { wizard, verdict, status, title: run.title },
  });
  return run;
}

/**
 * Both sides of the comparison must be built here to have the same keys. Sums are compared as
 * formatted text, so a difference that formatTRY doesn't show goes unnoticed.
 */
const basisOf = ({ exemptBase, calculatedVat, carryForwardVat, refundEvaluationVat }: KdvResultDto) => ({
  'istisna işlem bedeli': formatTRY(exemptBase.value),
  'hesaplanacak KDV': formatTRY(calculatedVat.value),
  'devreden KDV': formatTRY(carryForwardVat.value),
  'iadesi değerlendirilecek KDV': formatTRY(refundEvaluationVat.value),
});

/** Why a saved result no longer holds: a legal value on which it rests was corrected or announced since. */
function outdatedRun(row: KdvRunRow, saved: KdvResultDto | null, set: ParameterSet): string | null {
  const input = inputOf(row);
  if (!input || !saved || row.status !== 'aktif') return null;
  // The run's own day stands for today, so the mere passing of time doesn't make a result
  // outdated.
  const today = figuresToDto(evaluateKdvInput(input, set, row.calcDate));
  return outdatedBy(
    `${row.title}: sonuç`,
    basisOf(saved),
    basisOf(today),
    'Kaydı sihirbazda açıp yeniden kaydedin.',
  );
}

/** Whether the certificate still covered the purchases: the machines' own days go before that of the calculation. */
function certificateOf(
  life: CertificateLife,
  { calcDate, verdict }: KdvRunRow,
  machines: readonly KdvMachineRow[],
  recalled: boolean,
): RunCertificate {
  const { from, to } = purchaseSpan(life);
  const bought = machines.flatMap(({ status, purchaseDate }) => (status === 'aktif' ? purchaseDate : []));
  // A single day outside the span is enough: with an end on 2024-06-30, machines bought on 06-20
  // and 07-05 set ended, even if calcDate lies within.
  const days = bought.length ? bought : [calcDate];
  const isExempt = verdict !== 'kapsam_disi';
  // An archived machine or one without an event date gives a falsy value, which becomes an empty
  // list and drops out.
  const sold = machines.flatMap(({ status, eventDate }) => (status === 'aktif' && eventDate) || []);
  const { cancelled, completedOn } = life;
  // With no sale at all every() is true, so soldSince still gets the completion day; one sale on
  // or before that day makes it null. A run out of scope claimed no exemption, so its purchase
  // days raise nothing.
  return {
    cancelled,
    recalled,
    soldSince: !cancelled && completedOn && sold.every((day) => day > completedOn) ? completedOn : null,
    ended: isExempt && to && days.some((day) => day > to) ? (spendingEnd(life)?.text ?? null) : null,
    issuedLater: isExempt && from && days.some((day) => day < from) ? from : null,
  };
}

/** The VAT of all a certificate's purchases was asked back. Of a cancelled one a sum may also stand for its other supports. */
function isRecalled({ recalls, cancelled }: RecordedLife, claims: readonly (Decimal | null)[]): boolean {
  // No recall means false. A recall without a sum counts as one of everything, even beside others
  // that have sums.
  if (!recalls.length || recalls.includes(null)) return recalls.length > 0;
  const known = claims.flatMap((claim) => claim ?? []);
  const recalled = topla(recalls.flatMap((amount) => amount ?? []));
  // Claims of 100 and 50 against recalls of 90 and 60 give 150 against 150, hence true. One
  // unknown claim makes the lengths differ and the answer false, as the total can't be compared.
  return !cancelled && known.length === claims.length && recalled.greaterThanOrEqualTo(topla(known));
}

/** Under which the buyer of a research machine works. */
const LAW_OF: Readonly<Partial<Record<M13RecipientKind, ProjectLaw>>> = {
  tgb: '4691',
  ihtisas_tgb: '4691',
  arge_merkezi: '5746',
  tasarim_merkezi: '5746',
};

/** Why the project for which a machine was bought free of VAT carried no exemption on that day. */
function outsideProject(row: KdvRunRow, outside: ReturnType<typeof projectDays>): string | null {
  const input = inputOf(row);
  // Other wizards, and recipients without an entry in LAW_OF, yield no law and therefore no note.
  const law = input?.wizard === 'm13' && input.recipient ? LAW_OF[input.recipient] : undefined;
  const isExempt = watchedExemptions(judgedPurchase(row)).includes('m13');
  return law && isExempt && row.status === 'aktif' ? outside(row.projectId, law)(row.calcDate) : null;
}

/** A machine under two results is watched twice, and its VAT would be asked back twice. */
function noteRepeatedMachines(runs: readonly KdvRun[], { attention }: ExemptionNotes): void {
  const known = new Map<string, { run: KdvRun; invoiceNo: string | null }>();
  for (const run of runs.filter(({ status }) => status === 'aktif'))
    for (const { status, description, purchaseDate, amountMinor, invoiceNo } of run.machines) {
      if (status !== 'aktif') continue;
      const key = identityKey(description, purchaseDate, String(amountMinor));
      const other = known.get(key);
      // Equal machines within one run raise nothing. Invoice numbers tell two purchases apart only
      // if both are present and differ: A1 against A2 is silent, A1 against none is reported.
      if (!other) known.set(key, { run, invoiceNo });
      else if (other.run !== run && (!invoiceNo || !other.invoiceNo || invoiceNo === other.invoiceNo))
        attention.push(
          `${run.title}: "${description}" makinesi ${formatDate(other.run.createdAt)} tarihli "${other.run.title}" kaydında da var ve iki kez sayılıyor. Aynı alımsa kayıtlardan birini arşive alın.`,
        );
    }
}

type ListOptions = Omit<InputOf<typeof istisnaKdvKayitlari>, 'asOf' | 'includeArchived'> & {
  today: string;
  includeArchived?: boolean;
};

/** The saved results, with the watch over their machines as it stands on the day. */
export function readRuns(db: Db, { companyId, today, includeArchived, wizard }: ListOptions) {
  const { set } = legalParameterSet(db);
  // An empty list of statuses asks for archived records too. Runs and machines share the filter,
  // but the wizard narrows the runs alone; machines of other runs are simply not looked up.
  const filter = { companyIds: [companyId], statuses: includeArchived ? [] : (['aktif'] as const) };
  const rows = listIstisnaKdvRuns(db, { ...filter, wizard });
  const machines = Map.groupBy(listIstisnaKdvMachines(db, filter), ({ runId }) => runId);
  const { projectLabel, certificateLabel, certificates } = linkLabels(db, companyId);
  const linked = new Set(rows.map(({ certificateId }) => certificateId));
  const lives = livesOf(
    db,
    certificates.filter(({ id }) => linked.has(id)),
  );
  const notes = emptyNotes();
  const outside = projectDays(db, companyId);
  // The watch of all runs must be ready before the notes are written, because a recall is judged
  // over all the listed active runs of a certificate together.
  const found = rows.map((row) => {
    const own = machines.get(row.id) ?? [];
    const life = lives.get(row.certificateId ?? '') ?? null;
    return { row, own, life, watch: machineLinesOf(row, own, set, today, life) };
  });
  // Groups by the life object itself, which works because runs with the same certificate get the
  // same object from the map. Runs without one gather under null and are skipped below.
  const claimsOf = Map.groupBy(
    found.filter(({ row }) => row.status === 'aktif'),
    ({ life }) => life,
  );
  const recalled = new Set(
    [...claimsOf].flatMap(([life, claims]) =>
      life &&
      isRecalled(
        life,
        claims.map(({ watch }) => watch.totalExposureVat.value),
      )
        ? [life]
        : [],
    ),
  );
  const runs = found.map(({ row, own, life, watch }): KdvRun => {
    // Archived runs are still returned with their watch, but raise no notes; outdatedRun and
    // outsideProject test the status themselves.
    if (row.status === 'aktif')
      kdvNotes(
        notes,
        { ...row, exemptions: watchedExemptions(judgedPurchase(row)) },
        own.length,
        watch,
        life && certificateOf(life, row, own, recalled.has(life)),
      );
    // A snapshot that doesn't fit the schema becomes null, and the run stays in the list without
    // it.
    const snapshot = kdvResultSchema.safeParse(parseJson(row.snapshotJson)).data ?? null;
    const outdated = outdatedRun(row, snapshot, set);
    if (outdated) notes.attention.push(outdated);
    const why = outsideProject(row, outside);
    if (why) notes.attention.push(`${row.title}: istisna uygulandı, ama ${why}`);
    return {
      ...row,
      projectLabel: projectLabel(row.projectId),
      certificateLabel: certificateLabel(row.certificateId),
      input: inputOf(row),
      snapshot,
      machines: own.map((machine) => machineDto(machine, watch)),
      machineOverall: watch.overall,
      machineExposureVat: toFigureDto(watch.totalExposureVat),
    };
  });
  // Needs the finished runs and adds to the same notes object, so it must come before the return.
  noteRepeatedMachines(runs, notes);
  return { runs, notes, watches: found.map(({ watch }) => watch) };
}

function headlineOf(active: number, concerns: number): string {
  if (!active)
    return 'Henüz kayıtlı KDV sihirbazı sonucu yok; sihirbazlardan birini çalıştırıp sonucu kaydedin.';
  return concerns
    ? `${active} kayıtlı KDV sonucu var; ${concerns} konu dikkat istiyor.`
    : `${active} kayıtlı KDV sonucu var; kayıtlarda açık bir uyarı görünmüyor.`;
}

export function listRuns(
  { asOf, ...options }: InputOf<typeof istisnaKdvKayitlari>,
  ctx: HandlerContext,
): KdvRunList {
  const { runs, notes } = readRuns(ctx.db, { ...options, today: asOf ?? todayOf(ctx) });
  // Critical notes come first and both kinds count as concerns: 2 critical and 3 others make 5 in
  // the headline. Next steps aren't counted.
  const attention = [...notes.critical, ...notes.attention];
  const active = runs.filter(({ status }) => status === 'aktif').length;
  return { runs, headline: headlineOf(active, attention.length), attention, next: notes.next };
}
