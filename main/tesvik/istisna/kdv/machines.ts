import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaKdvMakineKaydet, KdvMachine } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { minorToLira } from '#shared/money/minor.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { type KdvWizardInput, kdvWizardInputSchema } from '#shared/tesvik/istisna/kdv/input.ts';
import { MACHINE_EVENT_LABELS, MACHINE_WIZARDS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import { evaluateMachineLines, type MachineLinesResult } from '#shared/tesvik/istisna/kdv/watch.ts';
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

/** The watch over a run's active machines, as it stands on the day. */
export function machineLinesOf(
  run: KdvRunRow,
  machines: readonly KdvMachineRow[],
  set: ParameterSet,
  today: string,
  life: CertificateLife | null = null,
): MachineLinesResult {
  const active = machines.filter(({ status }) => status === 'aktif');
  const cancelledOn = life?.cancelled && run.wizard === 'd13' ? (life.cancelledOn ?? today) : null;
  const input = active.length || cancelledOn ? inputOf(run) : null;
  const rate = input && 'rate' in input ? input.rate : undefined;
  // Of a run without machines the whole exempt amount is claimed.
  const whole =
    cancelledOn && !active.length && run.exemptBaseMinor
      ? [
          {
            id: run.id,
            label: run.title,
            kind: 'yeni' as const,
            amount: minorToLira(run.exemptBaseMinor),
            purchaseDate: run.calcDate,
            rate,
            exemption: 'd13' as const,
            cancelledOn,
          },
        ]
      : [];
  return evaluateMachineLines(
    [
      ...whole,
      ...active.map((machine) => ({
        ...machine,
        cancelledOn,
        label: machine.description,
        amount: minorToLira(machine.amountMinor),
        // Claimed at the rate with which the run was calculated.
        rate,
        exemption: run.wizard === 'd13' ? ('d13' as const) : ('m13' as const),
        taxed: run.verdict === 'kapsam_disi',
      })),
    ],
    set,
    today,
  );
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
