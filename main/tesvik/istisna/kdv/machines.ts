import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaKdvMakineKaydet, KdvMachine } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { minorToLira } from '#shared/money/minor.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { type KdvWizardInput, kdvWizardInputSchema } from '#shared/tesvik/istisna/kdv/input.ts';
import { kdvResultSchema } from '#shared/tesvik/istisna/kdv/result.ts';
import {
  CERTIFICATE_WIZARDS,
  MACHINE_EVENT_LABELS,
  MACHINE_WIZARDS,
} from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import {
  evaluateMachineLines,
  type MachineLine,
  type MachineLinesResult,
} from '#shared/tesvik/istisna/kdv/watch.ts';
import type { CertificateLife } from '#shared/vergi/tesvik/certificate-life.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { istisnaKdvMachines, istisnaKdvRuns } from '../../../db/schema/index.ts';
import type { KdvMachineRow, KdvRunRow } from '../../../db/stores/tesvik/istisna/kdv.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { editedRecord, upsert } from '../../../router/records.ts';

/** None for an input that an earlier build stored in another form. */
export const inputOf = ({ inputJson }: KdvRunRow): KdvWizardInput | null =>
  kdvWizardInputSchema.safeParse(parseJson(inputJson)).data ?? null;

/** What a run left free of tax under its certificate, part by part and with the rate of each. */
function exemptParts(run: KdvRunRow): MachineLine[] {
  const input = inputOf(run);
  const { components = [] } = kdvResultSchema.safeParse(parseJson(run.snapshotJson)).data ?? {};
  return components
    .filter(
      ({ treatment, kind }) => treatment === 'istisna' && (run.wizard === 'd13' || kind === 'belge_kapsami'),
    )
    .map(({ key, label, amount }) => ({
      id: `${run.id} ${key}`,
      label,
      kind: 'yeni',
      amount: amount.value === null ? null : D(amount.value),
      purchaseDate: run.calcDate,
      rate:
        input?.wizard === 'ithalat'
          ? input.lines.find((line) => line.key === key)?.rate
          : input && 'rate' in input
            ? input.rate
            : undefined,
      exemption: 'd13',
    }));
}

/** The watch over a run's active machines, as it stands on the day. */
export function machineLinesOf(
  run: KdvRunRow,
  machines: readonly KdvMachineRow[],
  set: ParameterSet,
  today: string,
  life: CertificateLife | null = null,
): MachineLinesResult {
  const active = machines.filter(({ status }) => status === 'aktif');
  const cancelledOn =
    life?.cancelled && CERTIFICATE_WIZARDS.includes(run.wizard) ? (life.cancelledOn ?? today) : null;
  const input = active.length ? inputOf(run) : null;
  const watch = evaluateMachineLines(
    active.map((machine) => ({
      ...machine,
      cancelledOn,
      label: machine.description,
      amount: minorToLira(machine.amountMinor),
      // Claimed at the rate with which the run was calculated.
      rate: input && 'rate' in input ? input.rate : undefined,
      exemption: run.wizard === 'd13' ? ('d13' as const) : ('m13' as const),
      taxed: run.verdict === 'kapsam_disi',
    })),
    set,
    today,
  );
  // A cancelled certificate takes back all that was free of tax under it, whichever machines were entered.
  const claimed = cancelledOn ? exemptParts(run).map((part) => ({ ...part, cancelledOn })) : [];
  if (!claimed.length) return watch;
  const { totalExposureVat, overall } = evaluateMachineLines(claimed, set, today);
  return { ...watch, totalExposureVat, overall };
}

const UNWATCHED: KdvMachine['watch'] = {
  watched: false,
  startDate: null,
  endDate: null,
  state: 'hesaplanamadi',
  exposureVat: { value: null, status: 'eksik', sources: [], unit: 'para', note: 'İzleme hesaplanamadı.' },
  note: 'İzleme hesaplanamadı.',
};

export function machineDto(machine: KdvMachineRow, { lines }: MachineLinesResult): KdvMachine {
  const line = lines.find(({ id }) => id === machine.id);
  return { ...machine, watch: line ? figuresToDto(line) : UNWATCHED };
}

/** The run under which a machine is saved or comes back. */
export function openMachineRun(
  ctx: HandlerContext,
  { runId, companyId }: Pick<KdvMachineRow, 'runId' | 'companyId'>,
): void {
  const run = requireOwned(ctx, istisnaKdvRuns, { id: runId, companyId }, 'KDV kaydı');
  if (run.status !== 'aktif') throw fieldError('runId', 'Arşivdeki KDV kaydına makine eklenemez.');
  if (!MACHINE_WIZARDS.includes(run.wizard))
    throw fieldError('runId', 'Makine kalemleri yalnız 13/m ve 13/d sihirbazı kayıtlarına eklenir.');
}

const MACHINE = { table: istisnaKdvMachines, noun: 'Makine kalemi' };
export const MACHINE_ADDED = 'Makine kalemi eklendi';

export function saveMachine(input: InputOf<typeof istisnaKdvMakineKaydet>, ctx: HandlerContext) {
  const { companyId, runId, id, version, reason, ...values } = input;
  requireActiveCompany(ctx, companyId);
  openMachineRun(ctx, input);
  const before = editedRecord(ctx, MACHINE, { id: id ?? null, companyId });
  if (before && before.runId !== runId) throw new ZvError('BULUNAMADI', bulunamadiIletisi(MACHINE.noun));
  const { eventKind, eventNote } = values;
  const saved = upsert(
    ctx,
    istisnaKdvMachines,
    { id, version },
    values,
    { companyId, runId },
    {
      created: MACHINE_ADDED,
      updated: eventKind
        ? `Makine olayı kaydedildi: ${eventNote ?? MACHINE_EVENT_LABELS[eventKind]}`
        : 'Makine kalemi güncellendi',
    },
  );
  auditRecord(ctx, {
    table: getTableName(istisnaKdvMachines),
    id: saved.id,
    companyId,
    ...(before && { before: { eventKind: before.eventKind, eventDate: before.eventDate } }),
    after: { kind: saved.kind, eventKind: saved.eventKind, eventDate: saved.eventDate },
    reason,
  });
  return saved;
}
