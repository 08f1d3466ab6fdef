// One part of an analysis: from its source to its change cards.
import { isGazeteOgeTuru } from '#shared/mevzuat/gazete/belge/turler.ts';
import type { RepoContext } from '../../db/history/save.ts';
import { findById } from '../../db/history/save.ts';
import { mevzuatAnalizleri } from '../../db/schema/index.ts';
import {
  guncelleMevzuatAnaliz,
  guncelleMevzuatParca,
  type MevzuatAnalizi,
  type MevzuatAnalizParcasi,
} from '../../db/stores/mevzuat/analyses.ts';
import {
  ekleMevzuatKartlari,
  listGunKartlari,
  sonKartSirasi,
  type YeniMevzuatKarti,
} from '../../db/stores/mevzuat/cards.ts';
import type { MevzuatRuntime } from '../runtime.ts';
import { degisiklikAnahtari, kartSatiri } from './card-rows.ts';
import { type AdimBildir, metinAl } from './part-text.ts';
import { oncekiHalleriKur } from './previous-text.ts';
import { bolumlerJsonu, okuBolumler, okuGirdi, okuMetinler } from './stored-json.ts';

export interface ParcaIsi {
  runtime: MevzuatRuntime;
  /** Writes in a transaction of its own. */
  yaz<Result>(write: (repo: RepoContext) => Result): Result;
  signal: AbortSignal;
  bildir: AdimBildir;
}

/** How much of a part's time its text takes. */
const TEXT_SHARE = 0.7;

/** Of several parts, a warning says which one it is about. */
const together = (
  stored: string,
  added: readonly string[],
  { kaynakTuru }: MevzuatAnalizi,
  part: MevzuatAnalizParcasi,
) => {
  // Only an analysis of picked headings, 'fihrist', puts the part's title before its warnings.
  const own = kaynakTuru === 'fihrist' ? added.map((text) => `${part.baslik} — ${text}`) : added;
  // The set drops a warning that is stored already and keeps the order in which they first came.
  return JSON.stringify([...new Set([...okuMetinler(stored), ...own])]);
};

/** A part whose text is stored isn't fetched again. */
async function metniHazirla(
  { runtime, yaz, signal, bildir }: ParcaIsi,
  analysis: MevzuatAnalizi,
  part: MevzuatAnalizParcasi,
): Promise<string> {
  // This is what makes a resumed analysis cheap: a part that was stopped after its text was saved
  // goes straight to the search for changes.
  if (part.durum === 'metin_hazir' && part.metin !== null) return part.metin;
  // The text's own progress is squeezed into the first 0.7 of the part, so 0.5 is reported as
  // 0.35.
  const read = await metinAl(
    { runtime, signal, bildir: (stage, done) => bildir(stage, done * TEXT_SHARE) },
    analysis.kaynakTuru,
    okuGirdi(analysis.girdiJson),
    part.url,
  );
  signal.throwIfAborted();
  const { metin, sha256: metinSha256, bayt, taranmis, uyarilar } = read;
  // Text and warnings are saved in one transaction. A part marked 'metin_hazir' isn't read again,
  // so warnings missed here would be lost for good.
  yaz((repo) => {
    guncelleMevzuatParca(
      repo,
      part.id,
      { durum: 'metin_hazir', metin, metinSha256, bayt },
      'Parçanın metni alındı',
    );
    if (!taranmis && !uyarilar.length) return;
    // Read anew, because the analysis object dates from the start of the run and earlier parts may
    // have added warnings since. Once set, taranmisMi stays set.
    const { uyariJson, taranmisMi } = findById(repo, mevzuatAnalizleri, analysis.id) ?? analysis;
    guncelleMevzuatAnaliz(
      repo,
      analysis.id,
      { uyariJson: together(uyariJson, uyarilar, analysis, part), taranmisMi: taranmis || taranmisMi },
      'Parçanın metni alındı',
    );
  });
  return metin;
}

/** Without those that another analysis of the day's issues holds already: a whole issue repeats its single headings. */
function yeniDegisiklikler(
  { db }: RepoContext,
  { id, ayristiriciSurumu }: MevzuatAnalizi,
  gun: string | null,
  rows: YeniMevzuatKarti[],
): YeniMevzuatKarti[] {
  // Without a known day there is nothing to compare with, and all rows are kept. Repeats within
  // the rows themselves stay too, as only keys of other analyses are known.
  const others = gun ? listGunKartlari(db, { gun, ayristiriciSurumu, haric: id }) : [];
  const known = new Set(others.map(degisiklikAnahtari));
  return rows.filter((row) => !known.has(degisiklikAnahtari(row)));
}

const tekrarUyarisi = (count: number): string[] =>
  count
    ? [
        `${count} değişiklik bu günün önceki bir analizinde zaten var; iki kez sayılmaması için burada yinelenmedi.`,
      ]
    : [];

/**
 * Gets the text, has the worker find the changes, adds the earlier texts and saves all results in
 * one transaction. A stop before that last step leaves no cards of this part behind, only its
 * text, so the part can simply be run again.
 */
export async function parcaIsle(
  work: ParcaIsi,
  analysis: MevzuatAnalizi,
  part: MevzuatAnalizParcasi,
): Promise<void> {
  const { runtime, yaz, signal, bildir } = work;
  const { db } = runtime.deps.database;
  const metin = await metniHazirla(work, analysis, part);
  bildir('Değişiklik hükümleri aranıyor', TEXT_SHARE);
  // Read after the text step, as earlier parts may have stored the day and their sections by now.
  const { gazeteTarihi, bolumJson } = findById({ db }, mevzuatAnalizleri, analysis.id) ?? analysis;
  const earlier = okuBolumler(bolumJson);
  // Sections and cards are numbered on from what the analysis already holds. This works only while
  // its parts run one after another; two at once would start from the same numbers.
  const secenekler = {
    gazeteTarihi,
    turIpucu: isGazeteOgeTuru(part.turIpucu) ? part.turIpucu : null,
    baslikIpucu: part.baslik,
    bolumBaslangici: earlier.length,
    siraBaslangici: sonKartSirasi(db, analysis.id),
  };
  const found = await runtime.worker.run('gazeteAnalizi', { metin, secenekler }, { signal });
  bildir('Önceki metinler depodan alınıyor', 0.85);
  // A card knows only the number of its section; this map leads from there to the law that the
  // section belongs to.
  const laws = new Map(found.bolumler.map(({ sira, kanunNo }) => [sira, kanunNo]));
  const cards = await oncekiHalleriKur(
    runtime,
    found.kartlar,
    ({ bolumSira }) => laws.get(bolumSira) ?? null,
    { signal },
  );
  bildir('Kartlar yazılıyor', 0.95);
  // The last point at which a stop takes effect; the write below runs through without a pause.
  signal.throwIfAborted();
  yaz((repo) => {
    const all = cards.map(({ kart, hal }) =>
      kartSatiri(kart, { analizId: analysis.id, parcaId: part.id }, hal),
    );
    // For a PDF the day may be known only from the text just analysed, hence the fallback.
    const rows = yeniDegisiklikler(repo, analysis, gazeteTarihi ?? found.tarih, all);
    ekleMevzuatKartlari(repo, rows, 'Resmî Gazete analizinden çıkarıldı');
    guncelleMevzuatParca(repo, part.id, { durum: 'tamam', hataIletisi: null }, 'Parça çözümlendi');
    // Counts and lists are built on the stored record, not on the older object. With 10 cards
    // stored, 8 found and 3 of them known from another analysis, the count becomes 15 and a
    // warning tells of the 3.
    const stored = findById(repo, mevzuatAnalizleri, analysis.id) ?? analysis;
    guncelleMevzuatAnaliz(
      repo,
      analysis.id,
      {
        bolumJson: bolumlerJsonu([...okuBolumler(stored.bolumJson), ...found.bolumler]),
        uyariJson: together(
          stored.uyariJson,
          [...found.uyarilar, ...tekrarUyarisi(all.length - rows.length)],
          analysis,
          part,
        ),
        // A PDF tells only here which issue it is.
        gazeteTarihi: stored.gazeteTarihi ?? found.tarih,
        gazeteSayisi: stored.gazeteSayisi ?? found.sayi,
        kartSayisi: stored.kartSayisi + rows.length,
        elleSayisi: stored.elleSayisi + rows.filter(({ tur }) => tur === 'elle').length,
      },
      'Parça çözümlendi',
    );
  });
}
