/*
 * Answers the requests that read and change the support catalogue: programmes, their versions and
 * calls, and the compatibility rules between programmes. The saving functions share one path: test
 * the input against the other records, fetch the record before the change, write it with upsert
 * and log old and new values. Archiving frees a version label, call number or programme pair for
 * reuse, so setCatalogStatus repeats those tests when a record comes back. Rules and tier rules
 * hold programme codes instead of ids, and a changed code is therefore carried into them by
 * renameProgram.
 */
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import {
  destekKatalogEkDurum,
  destekKatalogEkKaydet,
  destekKatalogKartlar,
} from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import {
  type DestekCatalogTarget,
  destekCagriKaydet,
  destekKatalog,
  destekKatalogDurum,
  destekKuralKaydet,
  destekProgramKaydet,
} from '#shared/contracts/tesvik/destek/programs.ts';
import { destekSurumKaydet } from '#shared/contracts/tesvik/destek/versions.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { renamedCodes, sortedPair } from '#shared/tesvik/destek/catalogue.ts';
import { missingSourcesOf } from '#shared/tesvik/destek/program/sources.ts';
import { findById, saveWithHistory, type VersionedTable } from '../../db/history/save.ts';
import {
  destekCalls,
  destekCompatRules,
  destekPrograms,
  destekProgramVersions,
  destekTierRules,
} from '../../db/schema/index.ts';
import {
  type DestekProgramRow,
  findDestekProgramByCode,
  listDestekCalls,
  listDestekCompatRules,
  listDestekPrograms,
  listDestekProgramVersions,
  listDestekTierRules,
} from '../../db/stores/tesvik/destek/catalogue.ts';
import { type HandlerContext, todayOf } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import { setArchiveStatus, upsert } from '../../router/records.ts';
import type { Router } from '../../router/router.ts';
import { callDto, catalogAttention, ruleDto, versionDto } from './catalogue-data.ts';
import { readCards } from './kartlar/cards.ts';
import { saveDetail, setDetailStatus } from './kartlar/details.ts';

/**
 * The card and detail requests go to the kartlar modules; the rest is handled below.
 */
export function registerCatalogHandlers(router: Router): void {
  router.handle(destekKatalog, readCatalogue);
  router.handle(destekProgramKaydet, saveProgram);
  router.handle(destekSurumKaydet, saveVersion);
  router.handle(destekCagriKaydet, saveCall);
  router.handle(destekKuralKaydet, saveRule);
  router.handle(destekKatalogDurum, setCatalogStatus);
  router.handle(destekKatalogKartlar, readCards);
  router.handle(destekKatalogEkKaydet, saveDetail);
  router.handle(destekKatalogEkDurum, setDetailStatus);
}

function readCatalogue(
  { includeArchived }: InputOf<typeof destekKatalog>,
  ctx: HandlerContext,
): ResultOf<typeof destekKatalog> {
  const { db } = ctx;
  const today = todayOf(ctx);
  // The lists follow includeArchived, but the attention list doesn't: it reads active records in
  // either case.
  const shown = { statuses: includeArchived ? (['aktif', 'arsiv'] as const) : (['aktif'] as const) };
  const programs = listDestekPrograms(db, shown);
  const versions = listDestekProgramVersions(db, shown);
  const calls = listDestekCalls(db, shown);
  const rules = listDestekCompatRules(db, shown);
  // Calls need their programme even when the list above leaves it out; looked up there, a call of
  // an archived programme would come without one.
  const everyProgram = new Map(listDestekPrograms(db).map((program) => [program.id, program]));
  return {
    asOf: today,
    programs,
    versions: versions.map(versionDto),
    calls: calls.map((call) => callDto(call, everyProgram.get(call.programId), today)),
    rules: rules.map(ruleDto),
    headline: programs.length
      ? `${programs.length} program, ${versions.length} sürüm, ${calls.length} çağrı ve ${rules.length} uyumluluk kuralı kayıtlı.`
      : 'Katalog boş. Program ve çağrı bilgilerini, dayanak belgeleriyle birlikte siz ekledikçe dolar; hazır oran, tarih ya da program verisi yoktur.',
    attention: catalogAttention(db, today),
  };
}

/** The record that an update names: of its own programme, when it belongs to one. */
function edited<T extends VersionedTable>(
  ctx: HandlerContext,
  table: T,
  id: string | undefined,
  noun: string,
  ofProgram: (found: T['$inferSelect']) => boolean = () => true,
): T['$inferSelect'] | null {
  // No id means a new record; null tells the caller there is no state before.
  if (!id) return null;
  const found = findById(ctx, table, id);
  // A record of another programme gives the same error as a missing one.
  if (!found || !ofProgram(found)) throw new ZvError('BULUNAMADI', bulunamadiIletisi(noun));
  return found;
}

/** Rules and tiers know a programme by its code: a new one that they miss would lift a ban or change a rate. */
function renameProgram(ctx: HandlerContext, from: string, to: string): void {
  const reason = `Program kodu değişti: ${from} → ${to}`;
  const renamed = (code: string) => (code === from ? to : code);
  for (const { id, version, programACode, programBCode } of listDestekCompatRules(ctx.db)) {
    if (programACode !== from && programBCode !== from) continue;
    // hasOtherRule compares the two codes by position, so the pair has to be sorted again: in A
    // and C, renaming A to D can put C first.
    const [first, second] = sortedPair(renamed(programACode), renamed(programBCode));
    saveWithHistory(
      destekCompatRules,
      { id, version, programACode: first, programBCode: second },
      ctx.repo,
      reason,
    );
  }
  for (const rule of listDestekTierRules(ctx.db)) {
    const excludedProgramCodes = renamedCodes(rule.excludedProgramCodes, from, to);
    const supplierOnlyProgramCodes = renamedCodes(rule.supplierOnlyProgramCodes, from, to);
    // Compared by identity: this relies on renamedCodes returning its argument when nothing in it
    // changed. With a copy in its place each tier rule would be saved again without a difference.
    if (
      excludedProgramCodes === rule.excludedProgramCodes &&
      supplierOnlyProgramCodes === rule.supplierOnlyProgramCodes
    )
      continue;
    const { id, version } = rule;
    saveWithHistory(
      destekTierRules,
      { id, version, excludedProgramCodes, supplierOnlyProgramCodes },
      ctx.repo,
      reason,
    );
  }
}

function saveProgram(input: InputOf<typeof destekProgramKaydet>, ctx: HandlerContext): DestekProgramRow {
  const { id, code, name, institution, programStatus, description } = input;
  const namesake = findDestekProgramByCode(ctx.db, code);
  // A programme may keep its own code; for a new one id is undefined, so a namesake is refused in
  // any case.
  if (namesake && namesake.id !== id) throw fieldError('code', `${code} kodlu bir program zaten kayıtlı.`);
  // Fetched before the write, since the old code is needed afterwards to see whether it changed.
  const before = edited(ctx, destekPrograms, id, 'Program kaydı');
  const saved = upsert(
    ctx,
    destekPrograms,
    input,
    { code, name, institution, programStatus, description },
    {},
    { created: 'Program eklendi', updated: 'Program güncellendi' },
  );
  // Follows the save of the programme: a refusal there stops the function before rules and tiers
  // are touched.
  if (before && before.code !== code) renameProgram(ctx, before.code, code);
  auditRecord(ctx, {
    table: 'destek_programs',
    id: saved.id,
    before: before && { programStatus: before.programStatus, name: before.name },
    after: { programStatus, code },
  });
  return saved;
}

/** The programme that a version or call names; an archived one takes no more of them. */
function openProgram(ctx: HandlerContext, id: string, archived: string): DestekProgramRow {
  const program = findById(ctx, destekPrograms, id);
  if (!program)
    throw fieldError('programId', bulunamadiIletisi('Program', 'Listeden geçerli bir kayıt seçin.'));
  if (program.status !== 'aktif') throw fieldError('programId', archived);
  return program;
}

/**
 * Used by the save and by the restore, so both refuse with the same words.
 */
const labelTaken = (label: string) => `Bu programda "${label}" etiketli bir sürüm zaten var.`;

/**
 * Looks at active versions, so an archived one doesn't block its label. The version itself is
 * passed over by id; a new one has none and is compared with all.
 */
const hasOtherVersion = (
  { db }: HandlerContext,
  { id, programId, versionLabel }: { id?: string | undefined; programId: string; versionLabel: string },
) =>
  listDestekProgramVersions(db, { programId, statuses: ['aktif'] }).some(
    (other) => other.id !== id && other.versionLabel === versionLabel,
  );

function saveVersion(input: InputOf<typeof destekSurumKaydet>, ctx: HandlerContext) {
  // The id and the version counter are not among the values to write; upsert gets them with input.
  const { id, version: _version, ...values } = input;
  const { programId, versionLabel, verification, documentHash } = values;
  openProgram(ctx, programId, 'Arşivdeki programa sürüm eklenemez.');
  if (hasOtherVersion(ctx, input)) throw fieldError('versionLabel', labelTaken(versionLabel));
  // Missing sources stop a save when the version is to be marked dogrulandi; otherwise it is saved
  // with its gaps, and versionDto lists them.
  const lacking = verification === 'dogrulandi' ? missingSourcesOf(values, false) : [];
  if (lacking.length)
    throw fieldError(
      'verification',
      `"Doğrulandı" işaretlenemez; şu kaynak ya da belge bilgisi eksik: ${lacking.join(', ')}.`,
    );
  // An update that names another programme finds nothing here and fails, so a version stays with
  // the programme it was created for.
  const before = edited(
    ctx,
    destekProgramVersions,
    id,
    'Program sürümü',
    (own) => own.programId === programId,
  );
  const saved = upsert(
    ctx,
    destekProgramVersions,
    input,
    values,
    {},
    {
      created: 'Program sürümü eklendi',
      updated: 'Program sürümü güncellendi',
    },
  );
  auditRecord(ctx, {
    table: 'destek_program_versions',
    id: saved.id,
    before: before && { verification: before.verification, documentHash: before.documentHash },
    after: { verification, versionLabel, documentHash },
  });
  return versionDto(saved);
}

const callNoTaken = (callNo: string) => `Bu programda ${callNo} numaralı bir çağrı zaten var.`;

const hasOtherCall = (
  { db }: HandlerContext,
  { id, programId, callNo }: { id?: string | undefined; programId: string; callNo: string },
) =>
  listDestekCalls(db, { programId, statuses: ['aktif'] }).some(
    (other) => other.id !== id && other.callNo === callNo,
  );

function saveCall(input: InputOf<typeof destekCagriKaydet>, ctx: HandlerContext) {
  const { id, version: _version, ...values } = input;
  const { programId, versionId, callNo, callStatus } = values;
  const program = openProgram(ctx, programId, 'Arşivdeki programa çağrı eklenemez.');
  // The version is optional. One that doesn't exist gives undefined, which differs from programId
  // too, and gets the same error.
  if (versionId && findById(ctx, destekProgramVersions, versionId)?.programId !== programId)
    throw fieldError('versionId', 'Seçilen sürüm bu programa ait değil.');
  // Calls may lack a number, and those without one never count as duplicates.
  if (callNo && hasOtherCall(ctx, { id, programId, callNo })) throw fieldError('callNo', callNoTaken(callNo));
  // As with versions, an update can't move a call to another programme.
  const before = edited(ctx, destekCalls, id, 'Çağrı kaydı', (own) => own.programId === programId);
  const saved = upsert(
    ctx,
    destekCalls,
    input,
    values,
    {},
    {
      created: 'Çağrı eklendi',
      updated: 'Çağrı güncellendi',
    },
  );
  auditRecord(ctx, {
    table: 'destek_calls',
    id: saved.id,
    before: before && { callStatus: before.callStatus },
    after: { callStatus, callNo },
  });
  // openProgram has let the programme through as active, and the same row decides whether the call
  // takes applications.
  return callDto(saved, program, todayOf(ctx));
}

const RULE_TAKEN = 'Bu iki program için kural zaten kayıtlı; mevcut kuralı düzenleyin.';

/**
 * Expects the pair in stored order. An unsorted one would miss the rule it repeats, since C and A
 * are not compared with A and C.
 */
const hasOtherRule = ({ db }: HandlerContext, id: string | undefined, [a, b]: readonly [string, string]) =>
  listDestekCompatRules(db, { statuses: ['aktif'] }).some(
    (other) => other.id !== id && other.programACode === a && other.programBCode === b,
  );

function saveRule(input: InputOf<typeof destekKuralKaydet>, ctx: HandlerContext) {
  const { id, relation, sourceRef, documentVersion, checkedOn } = input;
  // Codes are checked one after the other, so with two unknown codes the first field gets the
  // error.
  for (const field of ['programACode', 'programBCode'] as const)
    if (!findDestekProgramByCode(ctx.db, input[field]))
      throw fieldError(field, `${input[field]} kodlu program katalogda yok.`);
  if (input.programACode === input.programBCode)
    throw fieldError('programBCode', 'İki program farklı olmalıdır.');
  // The order in which the user gives the programmes carries no meaning: both ways lead to the
  // same pair and the same stored rule.
  const pair = sortedPair(input.programACode, input.programBCode);
  if (hasOtherRule(ctx, id, pair)) throw fieldError('programBCode', RULE_TAKEN);
  const before = edited(ctx, destekCompatRules, id, 'Uyumluluk kuralı');
  const [programACode, programBCode] = pair;
  const saved = upsert(
    ctx,
    destekCompatRules,
    input,
    { programACode, programBCode, relation, sourceRef, documentVersion, checkedOn },
    {},
    { created: 'Uyumluluk kuralı eklendi', updated: 'Uyumluluk kuralı güncellendi' },
  );
  auditRecord(ctx, {
    table: 'destek_compat_rules',
    id: saved.id,
    before: before && { relation: before.relation, sourceRef: before.sourceRef },
    after: { relation, sourceRef },
  });
  return ruleDto(saved);
}

/**
 * The type check makes sure that each target has its table.
 */
const CATALOG_TABLES = {
  program: destekPrograms,
  surum: destekProgramVersions,
  cagri: destekCalls,
  kural: destekCompatRules,
} as const satisfies Readonly<Record<DestekCatalogTarget, unknown>>;

/** Only what could be saved as new comes back. */
function assertRestorable(ctx: HandlerContext, target: DestekCatalogTarget, id: string): void {
  // At most one of call, version and rule is loaded, by target; the tests for the others then pass
  // over undefined.
  const call = target === 'cagri' ? findById(ctx, destekCalls, id) : undefined;
  const version = target === 'surum' ? findById(ctx, destekProgramVersions, id) : undefined;
  const child = call ?? version;
  // A programme that isn't found counts as not active here, so its call or version is refused too.
  if (child && findById(ctx, destekPrograms, child.programId)?.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Bağlı program arşivde; önce onu yeniden etkinleştirin.');
  // While the version was archived, its label may have been given to another one.
  if (version && hasOtherVersion(ctx, version))
    throw new ZvError('DOGRULAMA', labelTaken(version.versionLabel));
  if (call?.callNo && hasOtherCall(ctx, { ...call, callNo: call.callNo }))
    throw new ZvError('DOGRULAMA', callNoTaken(call.callNo));
  const rule = target === 'kural' ? findById(ctx, destekCompatRules, id) : undefined;
  // Rules are saved with their codes sorted, so the pair can be compared as it is.
  if (rule && hasOtherRule(ctx, id, [rule.programACode, rule.programBCode]))
    throw new ZvError('DOGRULAMA', RULE_TAKEN);
}

function setCatalogStatus(change: InputOf<typeof destekKatalogDurum>, ctx: HandlerContext) {
  const { target, id, status } = change;
  const table = CATALOG_TABLES[target];
  const record = findById(ctx, table, id);
  if (!record) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Katalog kaydı'));
  // Archiving needs no test; the callback acts when the record is to become active again.
  setArchiveStatus(ctx, table, record, change, () => {
    if (status === 'aktif') assertRestorable(ctx, target, id);
  });
  return { ok: true } as const;
}
