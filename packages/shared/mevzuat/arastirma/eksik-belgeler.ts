/*
 * Lists documents worth fetching: it gathers those named by the topic and by the found texts,
 * drops the stored ones, and ranks the rest. `belgeAnahtari` is the common key throughout, so
 * `mevcut` must hold keys of the same form.
 */
import { type AnilanBelge, anilanBelgeleriBul, belgeAnahtari, type KonuCozumu } from './konu.ts';

export interface EksikBelge extends AnilanBelge {
  neden: string;
  /** So many of the found texts cite it. */
  kaynakSayisi: number;
  konudaAnildi: boolean;
}

const DEFAULT_LIMIT = 8;

/** What the topic or the found texts name and the store lacks, the most wanted first. */
export function eksikBelgeAdaylari({
  metinler,
  konuCozumu,
  mevcut,
  sinir = DEFAULT_LIMIT,
}: {
  metinler: readonly string[];
  konuCozumu: Pick<KonuCozumu, 'anilanBelgeler'>;
  /** "kanun:193" of every stored document. */
  mevcut: ReadonlySet<string>;
  sinir?: number;
}): EksikBelge[] {
  const inTopic = new Set(konuCozumu.anilanBelgeler.map(belgeAnahtari));
  // anilanBelgeleriBul gives a document once per text, so the length of a group is the number of
  // texts, not of mentions.
  const cited = Map.groupBy(metinler.flatMap(anilanBelgeleriBul), belgeAnahtari);
  // Merges both origins into one entry per document.
  const named = new Map(
    [...konuCozumu.anilanBelgeler, ...[...cited.values()].flat()].map((belge) => [
      belgeAnahtari(belge),
      belge,
    ]),
  );
  return [...named]
    .filter(([key]) => !mevcut.has(key))
    .map(([key, belge]): EksikBelge => {
      // Zero for a document that only the topic names.
      const kaynakSayisi = cited.get(key)?.length ?? 0;
      const konudaAnildi = inTopic.has(key);
      // The topic takes precedence as the reason, even when texts cite the document too.
      const neden = konudaAnildi
        ? `${belge.no} sayılı belge araştırma konusunda anılıyor ama yerel depoda yok.`
        : `${belge.no} sayılı belgeye bulunan ${kaynakSayisi} kaynakta atıf yapılıyor ama belge yerel depoda yok.`;
      return { ...belge, neden, kaynakSayisi, konudaAnildi };
    })
    .sort(
      (a, b) =>
        Number(b.konudaAnildi) - Number(a.konudaAnildi) ||
        b.kaynakSayisi - a.kaynakSayisi ||
        Number(a.no) - Number(b.no),
    )
    .slice(0, sinir);
}
