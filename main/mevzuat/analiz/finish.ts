import { createHash } from 'node:crypto';
import type { RepoContext } from '../../db/history/save.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatAnalizleri } from '../../db/schema/index.ts';
import { guncelleMevzuatAnaliz, listAnalizParcaOzetleri } from '../../db/stores/mevzuat/analyses.ts';
import { mevzuatKartSayilari } from '../../db/stores/mevzuat/cards.ts';
import { analizEtkileriniUret } from '../esleme/impacts.ts';
import { okuMetinler } from './stored-json.ts';

/** What others make of a finished analysis, in the transaction that finishes it. */
export type AnalizSonuAdimi = (repo: RepoContext, analizId: string) => void;
export const ANALIZ_SONU_ADIMLARI: readonly AnalizSonuAdimi[] = [analizEtkileriniUret];

const UNREAD = 'Okunamayan başlık — ';

/** The headings whose changes an analysis lacks, each with its reason. */
export const okunamayanBasliklar = (uyariJson: string | null): string[] =>
  okuMetinler(uyariJson).flatMap((text) => (text.startsWith(UNREAD) ? text.slice(UNREAD.length) : []));

/** What else an analysis says of its headings: one that sets new amounts may amend nothing and have no card. */
export const digerUyarilar = (uyariJson: string | null): string[] =>
  okuMetinler(uyariJson).filter((text) => !text.startsWith(UNREAD));

/** One document keeps its own digest; several are known by all of theirs in order. */
function belgeOzeti(digests: readonly (string | null)[]): string | null {
  const [only = null] = digests;
  if (digests.length === 1) return only;
  return createHash('sha256')
    .update(digests.map((digest) => digest ?? '').join('|'))
    .digest('hex');
}

/** Sums an analysis up when none of its parts is left to be read. */
export function bitir(repo: RepoContext, analizId: string): void {
  const { db, now } = repo;
  const stored = findById({ db }, mevzuatAnalizleri, analizId);
  if (!stored) return;
  const parts = listAnalizParcaOzetleri(db, analizId);
  const done = parts.filter(({ durum }) => durum === 'tamam');
  const failures = parts.flatMap(({ durum, baslik, hataIletisi }) =>
    durum === 'hata' ? [`${baslik}: ${hataIletisi ?? ''}`] : [],
  );
  if (!done.length) {
    const hataIletisi = failures.join(' ') || 'Hiçbir parça çözümlenemedi.';
    guncelleMevzuatAnaliz(repo, analizId, { durum: 'hata', asama: 'Hata', hataIletisi }, 'Analiz hata verdi');
    return;
  }
  const warnings = digerUyarilar(stored.uyariJson);
  const { toplam, elle } = mevzuatKartSayilari(db, analizId);
  guncelleMevzuatAnaliz(
    repo,
    analizId,
    {
      durum: 'tamam',
      asama: 'Tamamlandı',
      ilerleme: 100,
      hataIletisi: null,
      belgeSha256: stored.belgeSha256 ?? belgeOzeti(done.map(({ metinSha256 }) => metinSha256)),
      belgeBayti: done.reduce((sum, { bayt }) => sum + (bayt ?? 0), 0),
      kartSayisi: toplam,
      elleSayisi: elle,
      uyariJson: JSON.stringify([...warnings, ...failures.map((failure) => UNREAD + failure)]),
      bitisZamani: now,
    },
    'Analiz tamamlandı',
  );
  for (const step of ANALIZ_SONU_ADIMLARI) step(repo, analizId);
}
