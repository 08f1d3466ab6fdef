/*
 * Holds the questions on whether a company's incentives outlive a change such as a move or merger,
 * and turns a recorded answer into a verdict. A record points to its question by key, and its
 * verdict rests on the answer together with the authority's reference. The verdicts are finer than
 * the answers, because a claimed continuation without a reference gets one of its own.
 */
import { SGK_UYGUNLUK_PATH } from '../../bordro/kinds.ts';
import type { KurulusDevamAnswer } from './vocabulary.ts';

export interface KurulusQuestion {
  /**
   * Records store this as their questionKey, so renaming it cuts them off from the question's
   * title.
   */
  key: string;
  /** The wizard's question on whether the company has this incentive at all. */
  field: string;
  title: string;
  question: string;
  /** The screen that keeps the incentive's records. */
  route: string;
  /** An unused amount may pass on. */
  carriesAmount: boolean;
}

/**
 * An entry spreads this first, so a route written after it wins: 'yatirima-katki' shares the
 * certificate's field but opens '/tesvik/katki-defteri'.
 */
const CERTIFICATE = { field: 'hasCertificate', route: '/tesvik/yasam-dongusu' };
const RESEARCH = { field: 'hasResearchCentre', route: '/tesvik/destek/arge-merkezi' };

export const KURULUS_DEVAM_SORULARI: readonly KurulusQuestion[] = [
  {
    ...CERTIFICATE,
    key: 'yatirim-belgesi',
    title: 'Yatırım teşvik belgesi',
    question: 'Belge bu işlemden sonra yürürlükte kalıyor mu, yoksa Bakanlığın izni mi gerekiyor?',
    carriesAmount: false,
  },
  {
    ...CERTIFICATE,
    key: 'yatirima-katki',
    title: 'Kullanılmamış yatırıma katkı',
    question: 'Kalan yatırıma katkı tutarı işlemden sonra kullanılabiliyor mu?',
    route: '/tesvik/katki-defteri',
    carriesAmount: true,
  },
  {
    ...RESEARCH,
    key: 'arge-belgesi',
    title: 'Ar-Ge ya da tasarım merkezi belgesi',
    question: 'Merkez belgesi yeni adres, unvan ya da şirketle geçerli kalıyor mu?',
    carriesAmount: false,
  },
  {
    ...RESEARCH,
    key: 'devreden-arge',
    title: 'Devreden Ar-Ge ve tasarım indirimi',
    question: 'Kullanılmamış indirim işlemden sonra devredilebiliyor mu?',
    carriesAmount: true,
  },
  {
    key: 'destek-projeleri',
    field: 'hasSupportProject',
    title: 'Hibe ve destek projeleri',
    question: 'Süren projelerin sözleşmeleri değişiklikten sonra da geçerli mi?',
    route: '/tesvik/destek/projeler',
    carriesAmount: false,
  },
  {
    key: 'sgk-tesvikleri',
    field: 'hasPayrollIncentive',
    title: 'SGK prim teşvikleri',
    question: 'Yararlanılan prim teşvikleri yeni işyeri dosyasında da sürüyor mu?',
    route: SGK_UYGUNLUK_PATH,
    carriesAmount: false,
  },
];

export interface DevamRecord {
  questionKey: string;
  /**
   * Plain text, so it may hold something other than a known answer; devamVerdict then treats it as
   * unanswered.
   */
  answer: string;
  authorityRef: string | null;
  newDocRef: string | null;
  carriedMinor: number | null;
  note: string | null;
}

export const DEVAM_VERDICT_LABELS = {
  devam_belgeli: 'Belgeyle devam eder',
  belge_bekliyor: 'Kurum belgesi bekleniyor',
  yeni_gerekli: 'Yeni belge ya da izin gerekli',
  sona_erer: 'Sona erer',
  bilinmiyor: 'Bilinmiyor',
  yanitlanmadi: 'Yanıtlanmadı',
} as const;
export type DevamVerdict = keyof typeof DEVAM_VERDICT_LABELS;

/**
 * 'belge_bekliyor' is missing here because no answer leads to it directly; devamVerdict gives it
 * before this table is read.
 */
const VERDICTS: Readonly<Record<KurulusDevamAnswer, DevamVerdict>> = {
  bekliyor: 'yanitlanmadi',
  devam_belgeli: 'devam_belgeli',
  yeni_basvuru: 'yeni_gerekli',
  sona_erer: 'sona_erer',
  bilinmiyor: 'bilinmiyor',
};
/**
 * Object.hasOwn ignores inherited names, so an answer like 'toString' isn't taken for a known one.
 */
const isAnswer = (answer: string): answer is KurulusDevamAnswer => Object.hasOwn(VERDICTS, answer);

/** An incentive goes on only by a document of the authority. */
export function devamVerdict({
  answer,
  authorityRef,
}: Pick<DevamRecord, 'answer' | 'authorityRef'>): DevamVerdict {
  // This must precede the lookup, which would report the continuation as documented. A reference
  // of blanks counts as none.
  if (answer === 'devam_belgeli' && !authorityRef?.trim()) return 'belge_bekliyor';
  return isAnswer(answer) ? VERDICTS[answer] : 'yanitlanmadi';
}
