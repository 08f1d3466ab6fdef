// The only way into the legislation store.
import type { Yururluk } from '#shared/mevzuat/kayit/kinds.ts';
import type { MaddeKaydi, MevzuatKaydi } from '#shared/mevzuat/kayit/record.ts';
import { findById, type RepoContext, saveWithHistory } from '../../../history/save.ts';
import { newId } from '../../../ids.ts';
import { insertRows } from '../../../record-table.ts';
import { mevzuatBelgeleri, mevzuatMaddeleri, mevzuatSurumleri } from '../../../schema/index.ts';
import { sonMaddeSirasi } from './articles.ts';
import { findMevzuatBelgeKaynakla, type MevzuatBelgesi, yazMevzuatErisimi } from './documents.ts';
import { addToSearch, removeFromSearch } from './search.ts';

export interface MevzuatYazimSonucu {
  sonuc: 'yeni_belge' | 'yeni_surum' | 'degismedi';
  belgeId: string;
  /** Of the version that is current now. */
  surumNo: number;
  maddeSayisi: number;
}

/** Stores a text that its source gave: as a new document, as a new version, or not at all when nothing changed. */
export function kaydetMevzuatSurumu(
  repo: RepoContext,
  kayit: MevzuatKaydi,
  reason: string,
): MevzuatYazimSonucu {
  const { belge, surum, maddeler } = kayit;
  const stored = findMevzuatBelgeKaynakla(repo.db, belge.kaynakAnahtari);
  if (stored?.guncelSurumId && stored.guncelSha256 === surum.sha256) {
    const current = findById(repo, mevzuatSurumleri, stored.guncelSurumId);
    refreshDocument(repo, stored, kayit, reason);
    // An old copy that is imported later says nothing of today.
    if (surum.erisimTarihi > stored.erisimTarihi) {
      yazMevzuatErisimi(repo.db, stored.id, surum.erisimTarihi);
      if (current) refreshHead(repo, current, surum, reason);
    }
    const { surumNo = 0, maddeSayisi = 0 } = current ?? {};
    return { sonuc: 'degismedi', belgeId: stored.id, surumNo, maddeSayisi };
  }

  const surumId = newId();
  const surumNo = (stored?.guncelSurumNo ?? 0) + 1;
  const current = {
    guncelSurumId: surumId,
    guncelSurumNo: surumNo,
    guncelSha256: surum.sha256,
    erisimTarihi: surum.erisimTarihi,
    yururlukDurumu: stateOf(maddeler),
  };
  const { id: belgeId } = saveWithHistory(
    mevzuatBelgeleri,
    stored
      ? { ...newFacts(stored, belge), ...current, id: stored.id, version: stored.version }
      : { ...belge, ...current },
    repo,
    reason,
  );
  const version = { ...surum, belgeId, surumNo, maddeSayisi: maddeler.length };
  saveWithHistory(mevzuatSurumleri, version, repo, reason, { createId: surumId });
  if (stored?.guncelSurumId) removeFromSearch(repo.db, stored.guncelSurumId);
  addArticles(repo, { belgeId, surumId }, maddeler);
  return {
    sonuc: stored ? 'yeni_surum' : 'yeni_belge',
    belgeId,
    surumNo,
    maddeSayisi: maddeler.length,
  };
}

const stateOf = (maddeler: readonly MaddeKaydi[]): Yururluk =>
  maddeler.length && maddeler.every(({ yururluk }) => yururluk === 'mulga') ? 'mulga' : 'yururlukte';

/** What the source now says otherwise. What it doesn't say stays as it is known. */
function newFacts(stored: MevzuatBelgesi, belge: MevzuatKaydi['belge']): Partial<MevzuatKaydi['belge']> {
  const known: Readonly<Record<string, unknown>> = stored;
  return Object.fromEntries(
    Object.entries(belge).filter(([field, value]) => value !== null && value !== known[field]),
  );
}

function refreshDocument(
  repo: RepoContext,
  stored: MevzuatBelgesi,
  { belge }: MevzuatKaydi,
  reason: string,
): void {
  const facts = newFacts(stored, belge);
  const { id, version } = stored;
  if (Object.keys(facts).length) saveWithHistory(mevzuatBelgeleri, { ...facts, id, version }, repo, reason);
}

/** A ruling's law, number and date stand only there, and its source corrects them without touching the text. */
function refreshHead(
  repo: RepoContext,
  { id, version, ustBilgi: known }: typeof mevzuatSurumleri.$inferSelect,
  { ustBilgi }: MevzuatKaydi['surum'],
  reason: string,
): void {
  if (ustBilgi && ustBilgi !== known)
    saveWithHistory(mevzuatSurumleri, { id, version, ustBilgi }, repo, reason);
}

function addArticles(
  { db }: RepoContext,
  owner: { belgeId: string; surumId: string },
  maddeler: readonly MaddeKaydi[],
): void {
  const last = sonMaddeSirasi(db);
  const articles = maddeler.map((madde, index) => ({
    ...madde,
    ...owner,
    id: newId(),
    seq: last + 1 + index,
  }));
  insertRows(db, mevzuatMaddeleri, articles);
  addToSearch(db, articles);
}
