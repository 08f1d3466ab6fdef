/*
 * Evaluates papers for stamp duty, saves the results and reads them back with notes. An evaluation
 * uses the legal parameters in the database at the moment of the call. Saving stores the input and
 * the full result as JSON beside plain columns. Reading parses both again and evaluates the saved
 * input of active records once more, to tell whether the payable tax has changed since. The
 * handler's list and the report both build on readItems.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  DamgaItem,
  DamgaItemList,
  istisnaDamgaDegerlendir,
  istisnaDamgaKaydet,
  istisnaDamgaKayitlari,
} from '#shared/contracts/tesvik/istisna/damga.ts';
import { basisJson, outdatedBy } from '#shared/money/settled.ts';
import { isMaktu } from '#shared/tesvik/istisna/damga/bases.ts';
import { damgaResultDto, evaluateDamgaInput } from '#shared/tesvik/istisna/damga/evaluate.ts';
import { type DamgaInputDto, damgaInputSchema } from '#shared/tesvik/istisna/damga/input.ts';
import { damgaNotes } from '#shared/tesvik/istisna/damga/notes.ts';
import { damgaResultSchema } from '#shared/tesvik/istisna/damga/result.ts';
import { emptyNotes } from '#shared/tesvik/istisna/notes.ts';
import { formatTRY } from '#shared/text/display.ts';
import { canonicalJson } from '#shared/wire/canonical-json.ts';
import { parseJson } from '#shared/wire/parse-json.ts';
import type { Db } from '../../../db/connection.ts';
import { istisnaDamgaItems } from '../../../db/schema/index.ts';
import { listIstisnaDamgaItems } from '../../../db/stores/tesvik/istisna/damga.ts';
import { legalParameterSet } from '../../../parametre/parameter-set.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../../router/guards.ts';
import { editedRecord, upsert } from '../../../router/records.ts';
import { changedProject, linkLabels } from '../links.ts';
import { type ProjectLaw, projectDays } from '../project-days.ts';

type Snapshot = NonNullable<DamgaItem['snapshot']>;

/**
 * The parameter set is fetched on each call, so one input can give different results before and
 * after a legal value is changed. The comparison in outdatedItem depends on this.
 */
const evaluate = (db: Db, input: DamgaInputDto) =>
  damgaResultDto(evaluateDamgaInput(input, legalParameterSet(db).set));

export const evaluateItem = ({ input }: InputOf<typeof istisnaDamgaDegerlendir>, { db }: HandlerContext) =>
  evaluate(db, input);

const ITEM = { table: istisnaDamgaItems, noun: 'Damga vergisi kaydı' };

/** A corrected record is evaluated again; its history keeps what it was. */
export function saveItem(saved: InputOf<typeof istisnaDamgaKaydet>, ctx: HandlerContext) {
  const { companyId, id, version, input: typed, reason, ...values } = saved;
  requireActiveCompany(ctx, companyId);
  // Has to come before the upsert, because the project check and the audit record need the row as
  // it was. For a new record there is no earlier state.
  const before = editedRecord(ctx, ITEM, { id: id ?? null, companyId });
  changedProject(ctx, companyId, before, values.projectId);
  // For the kinds isMaktu accepts, a typed amount is dropped before evaluation, so it reaches
  // neither the result nor the stored row.
  const input = isMaktu(typed.docKind) ? { ...typed, amountMinor: null } : typed;
  const result = evaluate(ctx.db, input);
  // The plain columns and both JSON texts are written from the same `input` and `result`. Readers
  // take some values from the columns and others from the JSON, so the two have to change
  // together.
  const item = upsert(
    ctx,
    istisnaDamgaItems,
    { id, version },
    {
      ...values,
      docKind: input.docKind,
      docDate: input.date,
      currency: input.currency,
      amountMinor: input.amountMinor,
      copies: input.copies,
      basis: input.basis,
      evidenceState: input.evidence,
      feeMinor: input.feeMinor,
      basisVerdict: result.basisVerdict,
      resultStatus: result.status,
      inputJson: canonicalJson(input),
      snapshotJson: canonicalJson(result),
      basisJson: basisJson({}),
    },
    { companyId },
    {
      created: 'Damga vergisi değerlendirmesi kaydedildi',
      updated: reason ?? 'Damga vergisi değerlendirmesi güncellendi',
    },
  );
  // One function picks the fields for both sides of the audit record, so before and after stay
  // comparable.
  const told = ({ title, docKind, basis, basisVerdict }: typeof item) => ({
    title,
    docKind,
    basis,
    basisVerdict,
  });
  auditRecord(ctx, {
    table: getTableName(istisnaDamgaItems),
    id: item.id,
    companyId,
    ...(before && { before: told(before) }),
    after: told(item),
    reason,
  });
  return item;
}

/** Why a saved result no longer holds: a legal value on which it rests was corrected or announced since. */
function outdatedItem(db: Db, title: string, input: DamgaInputDto, { taxPayable }: Snapshot): string | null {
  // Both sides are compared as formatted lira, so a difference the format does not show cannot
  // make a record outdated. Example: 2,370 saved and 2,000 today produces the warning.
  const basisOf = ({ value }: Snapshot['taxPayable']) => ({ 'ödenecek damga vergisi': formatTRY(value) });
  const today = evaluate(db, input).taxPayable;
  return outdatedBy(`${title}: sonuç`, basisOf(taxPayable), basisOf(today), 'Değerlendirmeyi yenileyin.');
}

/** The law under which the project of a paper has to stand. */
const LAW_OF: Readonly<Partial<Record<DamgaItem['basis'], ProjectLaw>>> = {
  '4691_gecici2': '4691',
  '4691_ek2': '4691',
  '5746_3_4': '5746',
  '5746_3_8': '5746',
};

/**
 * Notes are filled as a side effect while the rows are mapped, so they are complete once the items
 * array is built.
 */
export function readItems(db: Db, { companyId, includeArchived }: InputOf<typeof istisnaDamgaKayitlari>) {
  const { projectLabel } = linkLabels(db, companyId);
  const notes = emptyNotes();
  const outside = projectDays(db, companyId);
  const items = listIstisnaDamgaItems(db, {
    companyIds: [companyId],
    statuses: includeArchived ? [] : ['aktif'],
  }).map((row): DamgaItem => {
    // A basis without an entry in LAW_OF ties the paper to no project law; damgaNotes then gets
    // null in place of the project's days.
    const law = LAW_OF[row.basis];
    damgaNotes(row, notes, law ? outside(row.projectId, law)(row.docDate) : null);
    // Stored JSON that does not fit the schema gives null instead of failing the whole list. The
    // row is still returned, but without a check for changed legal values.
    const input = damgaInputSchema.safeParse(parseJson(row.inputJson)).data ?? null;
    const snapshot = damgaResultSchema.safeParse(parseJson(row.snapshotJson)).data ?? null;
    // Archived records are not evaluated again, so a changed legal value raises no warning for
    // them.
    const outdated =
      input && snapshot && row.status === 'aktif' && outdatedItem(db, row.title, input, snapshot);
    if (outdated) notes.attention.push(outdated);
    return { ...row, projectLabel: projectLabel(row.projectId), input, snapshot };
  });
  return { items, notes };
}

function headlineOf(active: number, concerns: number): string {
  if (!active) return 'Henüz kayıtlı damga vergisi değerlendirmesi yok; bir kâğıdı hesaplayıp kaydedin.';
  return concerns
    ? `${active} kayıtlı damga vergisi değerlendirmesi var; ${concerns} konu dikkat istiyor.`
    : `${active} kayıtlı damga vergisi değerlendirmesi var; kayıtlarda açık bir uyarı görünmüyor.`;
}

export function listItems(
  input: InputOf<typeof istisnaDamgaKayitlari>,
  { db }: HandlerContext,
): DamgaItemList {
  const { items, notes } = readItems(db, input);
  // Critical notes come first, and the headline counts them together with the others.
  const attention = [...notes.critical, ...notes.attention];
  // The items may include archived records, but the headline counts active ones: three rows with
  // one archived are announced as two.
  const active = items.filter(({ status }) => status === 'aktif').length;
  return { items, headline: headlineOf(active, attention.length), attention, next: notes.next };
}
