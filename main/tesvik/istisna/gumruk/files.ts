/*
 * Saves customs exemption files, lists them with their state and shows one in detail. Blockers,
 * warnings and stages are worked out on each read, by running evaluateGumrukFile over the file's
 * records for a given day. readFiles does this for a whole company and collects the remarks in one
 * notes object that the steps fill in turn. saveFile uses the same evaluation to refuse closing a
 * file that still has a blocker.
 */
import { getTableName } from 'drizzle-orm';
import type { InputOf } from '#shared/contracts/define.ts';
import type {
  GumrukDetail,
  GumrukFile,
  GumrukFileList,
  istisnaGumrukDetay,
  istisnaGumrukDosyaKaydet,
  istisnaGumrukDosyalari,
} from '#shared/contracts/tesvik/istisna/gumruk.ts';
import { ISTISNA_KATALOG_SURUMU } from '#shared/tesvik/istisna/catalogue.ts';
import { evaluateGumrukFile } from '#shared/tesvik/istisna/gumruk/evaluate.ts';
import { type GumrukEvaluation, gumrukEvaluationDto } from '#shared/tesvik/istisna/gumruk/evaluation.ts';
import { gumrukNotes } from '#shared/tesvik/istisna/gumruk/notes.ts';
import {
  GUMRUK_APPROVER_ROLES,
  GUMRUK_DOC_TYPES,
  GUMRUK_PATHWAYS,
  pathwayBasisOf,
} from '#shared/tesvik/istisna/gumruk/vocabulary.ts';
import { type ExemptionNotes, emptyNotes } from '#shared/tesvik/istisna/notes.ts';
import { identityKey } from '#shared/text/folding.ts';
import type { Db } from '../../../db/connection.ts';
import { istisnaGumrukFiles } from '../../../db/schema/index.ts';
import {
  findActiveIstisnaGumrukFileByCode,
  type GumrukFileRow,
  listIstisnaGumrukFiles,
} from '../../../db/stores/tesvik/istisna/gumruk.ts';
import { type HandlerContext, todayOf } from '../../../router/context.ts';
import { auditRecord, requireActiveCompany, requireOwned } from '../../../router/guards.ts';
import { editedRecord, refuseIfAny, upsert } from '../../../router/records.ts';
import { changedProject, linkLabels } from '../links.ts';
import { type GumrukRecords, gumrukData, loadGumruk, loadGumrukFiles, recordDtos } from './records.ts';

const FILE = { table: istisnaGumrukFiles, noun: 'Gümrük dosyası' };

type Saved = InputOf<typeof istisnaGumrukDosyaKaydet>;

const codeTaken = (
  ctx: HandlerContext,
  { companyId, code, id }: Pick<Saved, 'companyId' | 'code' | 'id'>,
) => {
  // The lookup covers active files, so the code of an archived one can be used again. A file that
  // keeps its own code finds itself here, which is no conflict; for a new file any holder is one.
  const holder = findActiveIstisnaGumrukFileByCode(ctx.db, companyId, code);
  return holder !== undefined && holder.id !== id;
};

/** What stands in the way of closing the file with what is being saved. */
function closingBlocker(ctx: HandlerContext, before: GumrukFileRow | null, saved: Saved): string | undefined {
  // Closing is judged when an existing file moves into 'kapandi'. A file already closed can be
  // saved again without the check, and a new one has no stored records to judge.
  if (saved.fileStatus !== 'kapandi' || before?.fileStatus === 'kapandi' || !before) return undefined;
  return evaluateGumrukFile(gumrukData(loadGumruk(ctx.db, before), todayOf(ctx))).blockers[0];
}

export function saveFile(saved: Saved, ctx: HandlerContext) {
  const { companyId, id, version, reason, ...values } = saved;
  requireActiveCompany(ctx, companyId);
  const before = editedRecord(ctx, FILE, { id: id ?? null, companyId });
  changedProject(ctx, companyId, before, values.projectId);
  const { docDate, docValidUntil, docTypeCode, docVerified, approverRole, pathway, fileStatus } = values;
  const blocker = closingBlocker(ctx, before, saved);
  // An entry is a message when its field is refused and falsy otherwise. The conditions start with
  // the optional values, so a field left empty is not refused. A document valid until the very day
  // it was issued is accepted.
  refuseIfAny({
    code: codeTaken(ctx, saved) && 'Bu kodla etkin bir gümrük dosyası var; başka bir kod yazın.',
    approverRole:
      approverRole &&
      !GUMRUK_APPROVER_ROLES[pathway].some((role) => role.code === approverRole) &&
      'Seçilen onay makamı bu yol için değildir; listeden yeniden seçin.',
    docValidUntil:
      docDate &&
      docValidUntil &&
      docValidUntil < docDate &&
      'Geçerlilik tarihi belge tarihinden önce olamaz.',
    docVerified: docVerified && !docTypeCode && 'Önce belge türünü seçin.',
    fileStatus: blocker && `Engeli olan dosya kapatılamaz. ${blocker}`,
  });
  const closed = fileStatus === 'kapandi';
  // The earlier verification date belongs to the document type it was given for, so it is carried
  // over only while that type stays the same.
  const verifiedBefore = before?.docTypeCode === docTypeCode ? before.docVerifiedOn : null;
  // The verification date is the one sent, else the earlier one, else today, and is cleared when
  // the document is not marked as verified. The closing time is set at the first closing, survives
  // later saves and is cleared once the file has another status.
  const file = upsert(
    ctx,
    istisnaGumrukFiles,
    { id, version },
    {
      ...values,
      docVerifiedOn: docVerified ? (values.docVerifiedOn ?? verifiedBefore ?? todayOf(ctx)) : null,
      closedAt: closed ? (before?.closedAt ?? ctx.now) : null,
    },
    { companyId },
    { created: 'Gümrük dosyası eklendi', updated: reason ?? 'Gümrük dosyası güncellendi' },
  );
  // Picks the same three fields from the old and the new row, so the audit record shows like
  // against like.
  const told = ({ code, fileStatus: state, docNo }: GumrukFileRow) => ({ code, fileStatus: state, docNo });
  auditRecord(ctx, {
    table: getTableName(istisnaGumrukFiles),
    id: file.id,
    companyId,
    ...(before && { before: told(before) }),
    after: told(file),
    reason,
  });
  return file;
}

/**
 * Copied, so callers do not get hold of the shared vocabulary's array.
 */
const rolesOf = (pathway: GumrukFileRow['pathway']) => [...GUMRUK_APPROVER_ROLES[pathway]];

/**
 * Takes the labels first, so that one lookup for the company serves all of its files.
 */
const fileDto =
  (labels: ReturnType<typeof linkLabels>) =>
  (file: GumrukFileRow): GumrukFile => ({ ...file, projectLabel: labels.projectLabel(file.projectId) });

function openStageOf({ stages }: GumrukEvaluation): string | null {
  // The order of the stages decides: the first one marked 'eksik' is reported even if later ones
  // are open too. Null means none is.
  const open = stages.find(({ state }) => state === 'eksik');
  return open ? `${open.label}: ${open.detail}` : null;
}

/** Goods that stand under one document in two files may still be imported only once. */
function noteSharedGoods(all: readonly GumrukRecords[], { attention }: ExemptionNotes): void {
  // Maps a document number and goods label to the code of the file that was first to hold them.
  const first = new Map<string, string>();
  for (const { file, items } of all) {
    // Such a file neither claims goods nor gets a warning.
    if (!file.docNo || file.status !== 'aktif' || file.fileStatus === 'iptal') continue;
    // The set keeps two items with the same label in one file from being handled twice.
    for (const label of new Set(items.map((item) => item.label))) {
      const key = identityKey(file.docNo, label);
      // The first file finds no entry and claims the key with its own code, so it gets no warning.
      // With files A, B and C in this order, B and C each get one that names A.
      const other = first.get(key) ?? file.code;
      first.set(key, other);
      if (other !== file.code)
        attention.push(
          `${file.code}: "${label}" aynı belgeyle (${file.docNo}) ${other} dosyasında da kayıtlı; onaylı miktar iki dosyada toplam bir kez kullanılabilir.`,
        );
    }
  }
}

/**
 * The day is required, so the caller has to decide whether a file is judged as of today or of
 * another date.
 */
interface ListOptions {
  companyId: string;
  today: string;
  includeArchived?: boolean;
}

/** A company's files, each judged on the day. */
export function readFiles(db: Db, { companyId, today, includeArchived }: ListOptions) {
  const rows = listIstisnaGumrukFiles(db, {
    companyIds: [companyId],
    statuses: includeArchived ? [] : ['aktif'],
  });
  const toDto = fileDto(linkLabels(db, companyId));
  const notes = emptyNotes();
  // The records of all rows are loaded together, because noteSharedGoods has to compare the files
  // with one another.
  const loaded = loadGumrukFiles(db, companyId, rows);
  noteSharedGoods(loaded, notes);
  // The evaluation is kept beside the DTO and the records, so callers can count and summarise
  // without running it again.
  const files = loaded.map((records) => {
    const evaluation = evaluateGumrukFile(gumrukData(records, today));
    gumrukNotes(records.file, evaluation, notes);
    return { file: toDto(records.file), records, evaluation };
  });
  return { files, notes };
}

/**
 * The first number is the count of active files and not the length of the list, which may include
 * archived ones. Without active files the concerns are not mentioned.
 */
function headlineOf(files: number, concerns: number): string {
  if (!files) return 'Henüz gümrük dosyası yok; proje için bir dosya açarak başlayın.';
  return concerns
    ? `${files} gümrük dosyası var; ${concerns} konu dikkat istiyor.`
    : `${files} gümrük dosyası var; dosyalarda engel görünmüyor.`;
}

export function listFiles(
  { companyId, asOf, includeArchived }: InputOf<typeof istisnaGumrukDosyalari>,
  ctx: HandlerContext,
): GumrukFileList {
  // A date in the request replaces today for the whole evaluation, so the list can be seen as of
  // another day.
  const { files, notes } = readFiles(ctx.db, { companyId, includeArchived, today: asOf ?? todayOf(ctx) });
  const attention = [...notes.critical, ...notes.attention];
  // Document types and roles travel with the list for choosing values in a file. The roles are
  // flattened with their pathway, so a role valid in two pathways appears twice.
  return {
    files: files.map(({ file, records, evaluation }) => ({
      file,
      itemCount: records.items.length,
      declarationCount: records.declarations.length,
      docState: evaluation.document.state,
      blockerCount: evaluation.blockers.length,
      warningCount: evaluation.warnings.length,
      openStage: openStageOf(evaluation),
    })),
    headline: headlineOf(files.filter(({ file }) => file.status === 'aktif').length, attention.length),
    attention,
    next: notes.next,
    catalogVersion: ISTISNA_KATALOG_SURUMU,
    docTypes: GUMRUK_DOC_TYPES.map((type) => ({ ...type, pathways: [...type.pathways] })),
    roles: GUMRUK_PATHWAYS.flatMap((pathway) => rolesOf(pathway).map((role) => ({ ...role, pathway }))),
  };
}

function detailHeadline({ blockers, nextActions }: GumrukEvaluation): string {
  // Blockers take precedence over next actions. With two blockers the headline gives the count and
  // spells out the first.
  if (blockers.length) return `${blockers.length} engel var: ${blockers[0]}`;
  return nextActions[0] ?? 'Dosyada açık bir engel görünmüyor.';
}

export function readFile(
  { companyId, fileId, asOf }: InputOf<typeof istisnaGumrukDetay>,
  ctx: HandlerContext,
): GumrukDetail {
  // The file is looked up by id and company together, so an id from another company does not open
  // it.
  const file = requireOwned(ctx, istisnaGumrukFiles, { id: fileId, companyId }, FILE.noun);
  const records = loadGumruk(ctx.db, file, true);
  const evaluation = evaluateGumrukFile(gumrukData(records, asOf ?? todayOf(ctx)));
  // The headline is drawn from the evaluation itself, while the client gets its DTO form. The
  // roles are limited to the file's own pathway, unlike in the list.
  return {
    file: fileDto(linkLabels(ctx.db, companyId))(file),
    items: [...records.items],
    ...recordDtos(records),
    evaluation: gumrukEvaluationDto(evaluation),
    headline: detailHeadline(evaluation),
    pathwayBasis: pathwayBasisOf(file.pathway),
    roles: rolesOf(file.pathway),
  };
}
