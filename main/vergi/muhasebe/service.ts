/*
 * Reads and saves the journal choices of one company for the router. Both handlers go through the
 * same read, which requires the company before touching its setting. A save checks the option,
 * then the version, then writes the merged choices and an audit record, and answers with the state
 * read back from the store.
 */
import type { InputOf } from '#shared/contracts/define.ts';
import { muhasebeTercihKaydet, muhasebeTercihler } from '#shared/contracts/vergi/muhasebe.ts';
import { fieldError } from '#shared/errors/field-issues.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { isJournalOption, journalPreferenceKey } from '#shared/vergi/yevmiye/choices.ts';
import { putSetting } from '../../db/stores/settings.ts';
import type { HandlerContext } from '../../router/context.ts';
import { auditRecord } from '../../router/guards.ts';
import type { Router } from '../../router/router.ts';
import { requireCompany } from '../../sirket/companies/company.ts';
import { journalPreferences } from './selections.ts';

export function registerMuhasebeService(router: Router): void {
  router.handle(muhasebeTercihler, readPreferences);
  router.handle(muhasebeTercihKaydet, saveChoice);
}

function readPreferences({ companyId }: InputOf<typeof muhasebeTercihler>, ctx: HandlerContext) {
  requireCompany(ctx.db, companyId);
  return journalPreferences(ctx.db, companyId);
}

function saveChoice(
  { companyId, key, value, version }: InputOf<typeof muhasebeTercihKaydet>,
  ctx: HandlerContext,
) {
  // Reusing the read handler means the company requirement also holds for saves, and it yields the
  // old choices and version that the checks and the audit record need.
  const { secimler: before, version: currentVersion } = readPreferences({ companyId }, ctx);
  if (!isJournalOption(key, value))
    throw fieldError('value', 'Seçilen seçenek bu tercih için geçerli değil.');
  const id = journalPreferenceKey(companyId);
  // Both sides are null while no row exists, so a first save must send null. With version 2
  // stored, a caller still holding 1 is refused instead of overwriting the newer choices.
  if (version !== currentVersion)
    throw new ZvError('SURUM_CAKISMASI', null, {
      table: 'settings',
      id,
      expectedVersion: version,
      currentVersion,
    });
  // One setting row holds all choices of the company, so the others are carried over: {giderYeri:
  // '760'} plus kkegIzleme 'nazim' stores both.
  const after = { ...before, [key]: value };
  putSetting(ctx.repo, id, after, {
    expectedVersion: version ?? undefined,
    reason: 'Önerilen muhasebe kaydı tercihi değiştirildi',
  });
  auditRecord(ctx, { table: 'settings', id, companyId, before, after });
  // Read back because the write decides the new version, which the caller must send with its next
  // save.
  return journalPreferences(ctx.db, companyId);
}
