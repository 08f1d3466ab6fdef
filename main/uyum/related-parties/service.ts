/*
 * Lets users list, add, edit and switch on or off the marks that tie accounts to related persons.
 * All marks of a company sit in one settings entry, so each change reads the whole list, replaces
 * or appends one mark and writes the list back. The three writing handlers share openList for the
 * company check, the uniqueness check, the save and the audit record. Two versions guard against
 * lost updates: that of a single mark, sent by the client, and that of the whole list, read just
 * before the change.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import {
  uyumIliskiliTarafDurum,
  uyumIliskiliTarafEkle,
  uyumIliskiliTarafGuncelle,
  uyumIliskiliTaraflar,
} from '#shared/contracts/uyum/related-parties.ts';
import { meets } from '#shared/dates/span.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { bulunamadiIletisi, ZvError } from '#shared/errors/zv-error.ts';
import { compareText } from '#shared/text/folding.ts';
import { newId } from '../../db/ids.ts';
import { putSetting } from '../../db/stores/settings.ts';
import { type Mark, markSpan, RELATED_PARTIES_KEY, readList } from '../../db/stores/uyum/related-parties.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord, requireActiveCompany } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany } from '../../sirket/companies/company.ts';

export function registerRelatedPartyHandlers(router: Router): void {
  router.handle(uyumIliskiliTaraflar, listMarks);
  router.handle(uyumIliskiliTarafEkle, addMark);
  router.handle(uyumIliskiliTarafGuncelle, editMark);
  router.handle(uyumIliskiliTarafDurum, setMarkStatus);
}

function listMarks(
  { companyId, includePassive }: InputOf<typeof uyumIliskiliTaraflar>,
  { db, logger }: HandlerContext,
) {
  requireCompany(db, companyId);
  // The filter makes a new array, so the sort does not reorder the list that readList returned.
  return readList(db, companyId, logger)
    .items.filter(({ status }) => includePassive || status === 'aktif')
    .sort((a, b) => compareText(a.accountCode, b.accountCode))
    .map((mark) => ({ ...mark, companyId }));
}

/**
 * An account may have several active marks as long as their days do not meet: one that ends before
 * another begins is accepted. The mark itself is skipped by id, otherwise an edit that keeps the
 * account would clash with its own earlier state.
 */
function assertUniqueCode(items: readonly Mark[], mark: Mark): void {
  const { id, accountCode } = mark;
  const others = items.filter((other) => other.id !== id && meets(markSpan(other), markSpan(mark)));
  if (others.some((other) => other.status === 'aktif' && other.accountCode === accountCode))
    throw fieldError(
      'accountCode',
      `${accountCode} hesabı zaten ilişkili taraf olarak işaretli; mevcut kaydı düzenleyin.`,
      { issue: 'Bu hesap zaten işaretli.' },
    );
}

/**
 * Tells a mark that is gone from one that has changed. If the client edits version 3 while the
 * list holds version 4, the conflict error carries the current mark along with the message.
 */
function assertVersion(items: readonly Mark[], id: string, version: number): Mark {
  const current = items.find((mark) => mark.id === id);
  if (!current) throw new ZvError('BULUNAMADI', bulunamadiIletisi('İlişkili taraf işaretlemesi'));
  if (current.version !== version)
    throw new ZvError(
      'SURUM_CAKISMASI',
      'İlişkili taraf işaretlemesi başka bir oturumda değişti; listeyi yenileyip yeniden deneyin.',
      { table: 'settings', id, current },
    );
  return current;
}

/** The company's list, and the way to write it back with one mark added or replaced. */
function openList(ctx: HandlerContext, companyId: string) {
  // The company is checked before its list is read, so a refused request goes no further.
  requireActiveCompany(ctx, companyId);
  const { items, version: expectedVersion } = readList(ctx.db, companyId, ctx.logger);
  const key = RELATED_PARTIES_KEY(companyId);
  const save = (mark: Mark, audit: { before?: unknown; after: unknown; reason?: string }) => {
    // Passive marks skip this check, so switching one off cannot fail on a duplicate. Switching it
    // on again is checked, because another mark may have taken the account in the meantime.
    if (mark.status === 'aktif') assertUniqueCode(items, mark);
    // The saved mark moves to the end of the stored list. Readers should not rely on that order;
    // listMarks sorts by account code.
    const others = items.filter(({ id }) => id !== mark.id);
    // expectedVersion was read together with the items. It lets putSetting notice that the list
    // was written in between, even if the change concerned a different mark.
    putSetting(ctx.repo, key, { items: [...others, mark] }, { expectedVersion, reason: audit.reason });
    // The audit record follows the write, so a save that throws leaves none. Its id joins the
    // settings key and the mark's id, since many marks share the one key.
    auditRecord(ctx, { table: 'settings', id: `${key}#${mark.id}`, companyId, ...audit });
    return { ...mark, companyId };
  };
  return { items, save };
}

const nextVersion = ({ repo }: HandlerContext, version: number) => ({
  version: version + 1,
  updatedAt: repo.now,
  updatedBy: repo.userId,
});

function addMark({ companyId, ...fields }: InputOf<typeof uyumIliskiliTarafEkle>, ctx: HandlerContext) {
  const { save } = openList(ctx, companyId);
  const { now: createdAt, userId: createdBy } = ctx.repo;
  // The input fields are spread first, so they cannot override the id, the status or the creation
  // data. Starting from 0, nextVersion gives a new mark version 1.
  const mark: Mark = {
    ...fields,
    id: newId(),
    status: 'aktif',
    createdAt,
    createdBy,
    ...nextVersion(ctx, 0),
  };
  return save(mark, { after: mark });
}

function editMark(
  { companyId, id, version, ...fields }: InputOf<typeof uyumIliskiliTarafGuncelle>,
  ctx: HandlerContext,
) {
  const { items, save } = openList(ctx, companyId);
  const before = assertVersion(items, id, version);
  // A passive mark has to be switched on first, which sends it through the uniqueness check before
  // its fields can change.
  if (before.status !== 'aktif')
    throw new ZvError('DOGRULAMA', 'Pasif işaretleme düzenlenemez; önce yeniden etkinleştirin.');
  // The order of the spreads matters: the input replaces the old fields, while id, status and
  // creation data come from the earlier mark. The version goes last and is one above the number
  // that assertVersion has just matched.
  const after = { ...before, ...fields, ...nextVersion(ctx, version) };
  return save(after, { before, after });
}

function setMarkStatus(
  { companyId, id, version, status, reason }: InputOf<typeof uyumIliskiliTarafDurum>,
  ctx: HandlerContext,
) {
  const { items, save } = openList(ctx, companyId);
  const mark = assertVersion(items, id, version);
  // Rejecting an unchanged status avoids a new version and an audit record for nothing.
  if (mark.status === status) throw new ZvError('DOGRULAMA', 'İşaretleme zaten bu durumda.');
  // Only the status and the reason go to the audit record, as the other content of the mark stays
  // the same.
  return save(
    { ...mark, status, ...nextVersion(ctx, version) },
    { before: { status: mark.status }, after: { status }, reason },
  );
}
