// Saves and archives what stands on a programme card besides the programme, its versions and calls.
import { getTableName } from 'drizzle-orm';
import type { InputOf, ResultOf } from '#shared/contracts/define.ts';
import type {
  DestekCatalogDetail,
  destekKatalogEkDurum,
  destekKatalogEkKaydet,
} from '#shared/contracts/tesvik/destek/catalogue-entries.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { findById, type NewRecord, saveWithHistory, type VersionedTable } from '../../../db/history/save.ts';
import {
  destekCallDeadlines,
  destekCalls,
  destekProgramCriteria,
  destekProgramDocs,
  destekProgramTerms,
  destekProgramTiers,
  destekProgramVersions,
  destekTierRules,
} from '../../../db/schema/index.ts';
import {
  type DestekProgramVersionRow,
  listDestekCallDeadlines,
  listDestekProgramCriteria,
  listDestekProgramDocs,
  listDestekProgramTerms,
  listDestekProgramTiers,
  listDestekTierRules,
} from '../../../db/stores/tesvik/destek/catalogue.ts';
import type { HandlerContext } from '../../../router/context.ts';
import { auditRecord } from '../../../router/guards.ts';
import { assertSavable, setArchiveStatus } from '../../../router/records.ts';

/**
 * The checks need only the database, so they can be called without a whole handler context.
 */
type Reader = Pick<HandlerContext, 'db'>;
type Db = Reader['db'];

const FROM_LIST = 'Listeden geçerli bir kayıt seçin.';

/** The version in use to which a record is added. */
export function requireVersion({ db }: Reader, id: string): DestekProgramVersionRow {
  // A missing and an archived version give different messages, both on the versionId field. The
  // row is returned so that a caller need not read it again.
  const version = findById({ db }, destekProgramVersions, id);
  if (!version) throw fieldError('versionId', bulunamadiIletisi('Program sürümü', FROM_LIST));
  if (version.status !== 'aktif') throw fieldError('versionId', 'Arşivdeki sürüme kayıt eklenemez.');
  return version;
}

/**
 * The same two checks for a call, whose only dependants here are deadlines. It returns nothing, as
 * its caller needs no row.
 */
function requireCall({ db }: Reader, id: string): void {
  const call = findById({ db }, destekCalls, id);
  if (!call) throw fieldError('callId', bulunamadiIletisi('Çağrı', FROM_LIST));
  if (call.status !== 'aktif') throw fieldError('callId', 'Arşivdeki çağrıya son tarih eklenemez.');
}

/** The version or call to which a record belongs. */
interface Own {
  /**
   * Both parents are optional because a deadline names a call and the other records name a
   * version. The id is absent on a new record.
   */
  id?: string | undefined;
  versionId?: string;
  callId?: string;
}
interface OfVersion extends Own {
  versionId: string;
}

/**
 * Checks whichever parent the record names.
 */
function requireParent(ctx: Reader, { versionId, callId }: Own): void {
  if (versionId) requireVersion(ctx, versionId);
  if (callId) requireCall(ctx, callId);
}

interface Clash {
  field: string;
  message: string;
}
/**
 * A false comes from a check built on some(), an undefined from one built on find(); both mean
 * that nothing clashes.
 */
type Answer = Clash | false | undefined;

/** A record of the catalogue, with what keeps a second one from answering the same question. */
function detail<
  Judged extends Own,
  T extends VersionedTable & { $inferSelect: Judged & { id: string; status: 'aktif' | 'arsiv' } },
>(table: T, clashOf: (db: Db, record: Judged) => Answer) {
  // Throws when the id is unknown, so save and setStatus can go on with a row that exists.
  const found = (ctx: HandlerContext, id: string) => {
    const record = findById(ctx, table, id);
    if (!record) throw new ZvError('BULUNAMADI', bulunamadiIletisi('Katalog kaydı'));
    return record;
  };
  return {
    // Adds a record, or corrects one if the input has an id. The parent, the stored row and the
    // clash are all checked before the write, so a refused input changes nothing.
    save(
      ctx: HandlerContext,
      input: Judged & NewRecord<T> & { id?: string | undefined; version?: number | undefined },
    ): string {
      requireParent(ctx, input);
      assertSavable(ctx, input);
      const before = input.id ? found(ctx, input.id) : null;
      // What was frozen from the record names its version: a correction can't move it to another.
      if (before && (before.versionId !== input.versionId || before.callId !== input.callId))
        throw new ZvError('BULUNAMADI', bulunamadiIletisi('Katalog kaydı'));
      // An archived record is left out of the clash checks of others, so it has to come back
      // through setStatus, which checks it again, before it can be edited.
      if (before && before.status !== 'aktif')
        throw fieldError('id', 'Arşivdeki kayıt düzenlenemez. Önce yeniden etkinleştirin.');
      // Judges the new values, not the stored ones. The input carries its own id, by which the
      // check leaves the record itself out.
      const clash = clashOf(ctx.db, input);
      if (clash) throw fieldError(clash.field, clash.message);
      const reason = before ? 'Program kartının kaydı güncellendi' : 'Program kartına kayıt eklendi';
      const saved = saveWithHistory(table, input, ctx.repo, reason);
      // For a new record before is null; after is the row as saved.
      auditRecord(ctx, { table: getTableName(table), id: saved.id, before, after: saved });
      return saved.id;
    },
    setStatus(ctx: HandlerContext, change: InputOf<typeof destekKatalogEkDurum>): void {
      const record = found(ctx, change.id);
      // The callback holds the conditions for coming back into use. Archiving returns at once,
      // since taking a record away can't cause a clash.
      setArchiveStatus(ctx, table, record, change, () => {
        if (change.status !== 'aktif') return;
        // The parent may have been archived in the meantime, so it is checked again, as for a new
        // record.
        requireParent(ctx, record);
        // The stored record is judged here, as the change brings only a status. If tier 1 was
        // archived and a new tier 1 saved, restoring the old one fails.
        const clash = clashOf(ctx.db, record);
        // No field is named, unlike in save: the change doesn't hold the value that clashes.
        if (clash) throw new ZvError('DOGRULAMA', clash.message);
      });
    },
  };
}

const active = ['aktif'] as const;
/**
 * Limits the clash checks to active records of the same version, so an archived one frees its
 * place.
 */
const inUse = ({ versionId }: OfVersion) => ({ versionId, statuses: active });

interface Tier extends OfVersion {
  tierNo: number;
  fromCount: number;
  toCount?: number | null;
}

/**
 * A tier without a last project runs on without end, so infinity stands for it in the comparisons.
 */
const lastOf = ({ toCount }: Pick<Tier, 'toCount'>) => toCount ?? Number.POSITIVE_INFINITY;

/**
 * Keeps two rules among the active tiers of a version: each number occurs once, and each project
 * place falls in one tier at most. The number is checked first and so decides the message when
 * both are broken.
 */
function tierClash(db: Db, tier: Tier): Answer {
  // Leaves out the tier under edit, which would otherwise clash with itself. A new tier has no id,
  // so none is dropped.
  const others = listDestekProgramTiers(db, inUse(tier)).filter(({ id }) => id !== tier.id);
  if (others.some(({ tierNo }) => tierNo === tier.tierNo))
    return { field: 'tierNo', message: `Bu sürümde ${tier.tierNo}. kademe zaten var.` };
  // Two ranges cross when each starts no later than the other ends, both ends included. Tier 1 to
  // 5 against one from 5: 1 is below infinity and 5 <= 5, so they cross. From 6 they don't, as 6
  // <= 5 is false.
  const crossed = others.find((other) => other.fromCount <= lastOf(tier) && tier.fromCount <= lastOf(other));
  return (
    crossed && {
      field: 'fromCount',
      message: `Proje sıraları ${crossed.tierNo}. kademeyle çakışıyor; her sıra tek kademede olmalıdır.`,
    }
  );
}

/**
 * Ties each target to its table and to what must be unique among active records: one rule per
 * version, a document's code within its phase, a criterion's code, a term's element with its
 * support kind, a deadline's kind within its call. The satisfies clause makes a target without an
 * entry fail to compile.
 */
const DETAILS = {
  kademe: detail(
    destekTierRules,
    (db, rule: OfVersion) =>
      listDestekTierRules(db, inUse(rule)).some(({ id }) => id !== rule.id) && {
        field: 'versionId',
        message: 'Bu sürümün kademe kuralı zaten var; mevcut kuralı düzenleyin.',
      },
  ),
  'kademe-satiri': detail(destekProgramTiers, tierClash),
  belge: detail(
    destekProgramDocs,
    (db, own: OfVersion & { phase: string; code: string }) =>
      listDestekProgramDocs(db, inUse(own)).some(
        ({ id, phase, code }) => id !== own.id && phase === own.phase && code === own.code,
      ) && { field: 'code', message: `Bu aşamada ${own.code} kodlu bir belge zaten var.` },
  ),
  olcut: detail(
    destekProgramCriteria,
    (db, own: OfVersion & { code: string }) =>
      listDestekProgramCriteria(db, inUse(own)).some(
        ({ id, code }) => id !== own.id && code === own.code,
      ) && {
        field: 'code',
        message: 'Bu ölçüt sürümde zaten var; mevcut kaydı düzenleyin.',
      },
  ),
  kosul: detail(
    destekProgramTerms,
    (db, own: OfVersion & { element: string; supportKind: string }) =>
      listDestekProgramTerms(db, inUse(own)).some(
        ({ id, element, supportKind }) =>
          id !== own.id && element === own.element && supportKind === own.supportKind,
      ) && {
        field: 'element',
        message: 'Bu destek unsurunun aynı türde koşulu zaten var; mevcut kaydı düzenleyin.',
      },
  ),
  'son-tarih': detail(
    destekCallDeadlines,
    (db, own: Own & { callId: string; kind: string }) =>
      listDestekCallDeadlines(db, { callId: own.callId, statuses: active }).some(
        ({ id, kind }) => id !== own.id && kind === own.kind,
      ) && { field: 'kind', message: 'Bu çağrıda aynı türde bir son tarih zaten var; onu düzenleyin.' },
  ),
} as const satisfies Readonly<Record<DestekCatalogDetail, unknown>>;

/**
 * The switch narrows the input to the shape that the chosen table takes. Looking the entry up by
 * input.target would lose that link between the two types.
 */
function save(input: InputOf<typeof destekKatalogEkKaydet>, ctx: HandlerContext): string {
  switch (input.target) {
    case 'kademe':
      return DETAILS.kademe.save(ctx, input);
    case 'kademe-satiri':
      return DETAILS['kademe-satiri'].save(ctx, input);
    case 'belge':
      return DETAILS.belge.save(ctx, input);
    case 'olcut':
      return DETAILS.olcut.save(ctx, input);
    case 'kosul':
      return DETAILS.kosul.save(ctx, input);
    case 'son-tarih':
      return DETAILS['son-tarih'].save(ctx, input);
  }
}

export const saveDetail = (
  input: InputOf<typeof destekKatalogEkKaydet>,
  ctx: HandlerContext,
): ResultOf<typeof destekKatalogEkKaydet> => ({ ok: true, id: save(input, ctx) });

export function setDetailStatus(
  change: InputOf<typeof destekKatalogEkDurum>,
  ctx: HandlerContext,
): ResultOf<typeof destekKatalogEkDurum> {
  // Here a plain lookup will do, because setStatus takes the same change for every target.
  DETAILS[change.target].setStatus(ctx, change);
  return { ok: true };
}
