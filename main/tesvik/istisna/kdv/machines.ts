import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type { istisnaKdvMakineKaydet, KdvMachine } from '#shared/contracts/tesvik/istisna/kdv.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { D } from '#shared/money/decimal.ts';
import { minorToLira } from '#shared/money/minor.ts';
import type { ParameterSet } from '#shared/parametre/versions.ts';
import { exemptionOf, takesMachines } from '#shared/tesvik/istisna/kdv/exempt-machines.ts';
import { type KdvWizardInput, kdvWizardInputSchema } from '#shared/tesvik/istisna/kdv/input.ts';
import { kdvResultSchema } from '#shared/tesvik/istisna/kdv/result.ts';
import { CERTIFICATE_WIZARDS, MACHINE_EVENT_LABELS } from '#shared/tesvik/istisna/kdv/vocabulary.ts';
import {
  evaluateMachineLines,
  type MachineLine,
  type MachineLinesResult,
} from '#shared/tesvik/istisna/kdv/watch.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { CertificateLife } from '#shared/vergi/tesvik/certificate-life.ts';
import { figuresToDto } from '#shared/wire/figure-dto.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import { istisnaKdvMachines, istisnaKdvRuns } from '../../../db/schema/index.ts';
import {
  type KdvMachineRow,
  type KdvRunRow,
  listIstisnaKdvMachines,
} from '../../../db/stores/tesvik/istisna/kdv.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { editedRecord, upsert } from '../../../router/records.ts';

/** None for an input that an earlier build stored in another form. */
export const inputOf = ({ inputJson }: KdvRunRow): KdvWizardInput | null =>
  kdvWizardInputSchema.safeParse(parseJson(inputJson)).data ?? null;

/** A run as it was judged when it was saved. */
export const judgedPurchase = ({ wizard, verdict, snapshotJson }: KdvRunRow) => ({
  wizard,
  verdict,
  components: kdvResultSchema.safeParse(parseJson(snapshotJson)).data?.components ?? [],
});

type MachineEvent = Pick<KdvMachineRow, 'eventKind' | 'eventDate' | 'eventNote'>;

/** The sale, transfer or other use of which a run's wizard was told. */
function toldEvent(input: KdvWizardInput | null): MachineEvent | null {
  const events = input?.wizard === 'm13' ? input.events.filter(({ date }) => date >= input.date) : [];
  const [first] = events.toSorted((a, b) => a.date.localeCompare(b.date));
  return first ? { eventKind: first.kind, eventDate: first.date, eventNote: first.note } : null;
}

/** The first machines of a run take over the event; which of them was sold can be corrected afterwards. */
export function withToldEvent<Machine extends MachineEvent & Pick<KdvMachineRow, 'purchaseDate'>>(
  machines: readonly Machine[],
  input: KdvWizardInput | null,
): readonly Machine[] {
  const told = machines.some(({ eventKind }) => eventKind) ? null : toldEvent(input);
  return machines.map((machine) =>
    told?.eventDate && told.eventDate >= machine.purchaseDate ? { ...machine, ...told } : machine,
  );
}

/** What of a run isn't taxed, part by part and with the rate of each. */
function untaxedParts(
  run: KdvRunRow,
): (MachineLine & Required<Pick<MachineLine, 'exemption'>> & { sure: boolean })[] {
  const input = inputOf(run);
  return judgedPurchase(run).components.flatMap((component) => {
    const { key, label, amount, treatment } = component;
    const exemption = exemptionOf(run.wizard, component);
    if (!exemption) return [];
    return {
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
      exemption,
      sure: treatment === 'istisna',
    };
  });
}

/** The part of its run that a machine belongs to: by name, else by price, else the one with a term to keep. */
function partOf({ description, amountMinor }: KdvMachineRow, parts: ReturnType<typeof untaxedParts>) {
  const amount = minorToLira(amountMinor);
  return (
    parts.find(({ label }) => identityKey(label) === identityKey(description)) ??
    parts.find((part) => amount && part.amount?.eq(amount)) ??
    parts.find(({ exemption }) => exemption === 'm13') ??
    parts[0]
  );
}

/** With its certificate a machine goes to a holder whose list has it, which leaves it free of tax. */
const wentWithCertificate = ({ eventKind, eventDate }: KdvMachineRow, life: CertificateLife | null) =>
  eventKind === 'devir' && Boolean(eventDate && life?.transferredOn && eventDate >= life.transferredOn);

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
  // Without machines, what became of them still asks back the tax on the whole purchase.
  const told = active.length ? null : toldEvent(inputOf(run));
  const parts = active.length || cancelledOn || told ? untaxedParts(run) : [];
  const lines = active.map((machine): MachineLine => {
    const { exemption = run.wizard === 'd13' ? 'd13' : 'm13', rate } = partOf(machine, parts) ?? {};
    return {
      ...machine,
      eventKind: exemption === 'd13' && wentWithCertificate(machine, life) ? null : machine.eventKind,
      cancelledOn: exemption === 'd13' ? cancelledOn : null,
      label: machine.description,
      amount: minorToLira(machine.amountMinor),
      // Claimed at the rate with which the run was calculated.
      rate,
      exemption,
      taxed: run.verdict === 'kapsam_disi',
    };
  });
  const watch = evaluateMachineLines(lines, set, today);
  // A cancelled certificate takes back all that was free of tax under it, whichever machines were entered.
  const claimed = parts.flatMap(({ sure, ...part }) => {
    const isCancelled = cancelledOn && part.exemption === 'd13';
    return sure && (isCancelled || told)
      ? { ...part, ...told, cancelledOn: isCancelled ? cancelledOn : null }
      : [];
  });
  if (!claimed.length) return watch;
  const others = lines.filter(({ exemption }) => exemption === 'm13');
  const { totalExposureVat, overall } = evaluateMachineLines([...claimed, ...others], set, today);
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

export const NO_MACHINES =
  'Makine kalemleri yalnız 13/m ve 13/d alımlarının ve istisnalı makinesi olan ithalatın kayıtlarında tutulur.';

/** The run under which a machine is saved or comes back. */
export function openMachineRun(
  ctx: HandlerContext,
  { runId, companyId }: Pick<KdvMachineRow, 'runId' | 'companyId'>,
): KdvRunRow {
  const run = requireOwned(ctx, istisnaKdvRuns, { id: runId, companyId }, 'KDV kaydı');
  if (run.status !== 'aktif') throw fieldError('runId', 'Arşivdeki KDV kaydına makine eklenemez.');
  if (!takesMachines(judgedPurchase(run))) throw fieldError('runId', NO_MACHINES);
  return run;
}

const MACHINE = { table: istisnaKdvMachines, noun: 'Makine kalemi' };
export const MACHINE_ADDED = 'Makine kalemi eklendi';

export function saveMachine(input: InputOf<typeof istisnaKdvMakineKaydet>, ctx: HandlerContext) {
  const { companyId, runId, id, version, reason, ...values } = input;
  requireActiveCompany(ctx, companyId);
  const run = openMachineRun(ctx, input);
  const before = editedRecord(ctx, MACHINE, { id: id ?? null, companyId });
  if (before && before.runId !== runId) throw new ZvError('BULUNAMADI', bulunamadiIletisi(MACHINE.noun));
  const { eventKind, eventNote } = values;
  const isFirst =
    !before &&
    !listIstisnaKdvMachines(ctx.db, { companyIds: [companyId], statuses: ['aktif'], runIds: [runId] }).length;
  const [machine = values] = isFirst ? withToldEvent([values], inputOf(run)) : [];
  const saved = upsert(
    ctx,
    istisnaKdvMachines,
    { id, version },
    machine,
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
