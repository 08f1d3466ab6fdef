/*
 * Turns the counts of a plate download session into a verdict for the user: a level, one summary
 * sentence, the warnings that apply and a single next step. The counts arrive ready made; the code
 * only chooses and words them and keeps no state between calls. The exported constants are fixed
 * texts about the session window.
 */
import type { Verdict } from '../verdict.ts';
import type { LevhaTablosu } from './tablo.ts';

export const LEVHA_OTURUM_GUVENCE =
  'Portala siz girersiniz; program parolanızı görmez, sayfaları doldurmaz ve portala kendisi istek göndermez. Yalnız bu pencerede indirdiğiniz PDF dosyalarını alır.';
export const LEVHA_OTURUM_SINAMA_NOTU =
  'Pencere bu bilgisayardaki bir deneme sunucusuyla sınandı; gerçek portallarla sınanmadı.';

interface OturumDurumu {
  etkin: boolean;
  pencereDestegi: boolean;
  pencereAcik: boolean;
  sayilar: LevhaTablosu['sayilar'];
  onaylanabilir: number;
  celisen: number;
  eksikLevhali: number;
  reddedilen: number;
}

export type LevhaOturumYargisi = Verdict;

/** Says how the user's downloads stand and what to do next. */
export function levhaOturumDegerlendirmesi(durum: OturumDurumu): LevhaOturumYargisi {
  const { toplam, eslesti, eslesmedi, okunamadi } = durum.sayilar;
  // A pair whose count is 0 is dropped below, so this order is the order in which the warnings are
  // read. The missing plates are guarded by toplam, so they are not reported before a first plate
  // has a row.
  const warnings: [count: number, text: string][] = [
    [okunamadi, `${okunamadi} levha okunamadı; nedeni tabloda yazıyor.`],
    [eslesmedi, `${eslesmedi} levha hiçbir şirketle eşleşmedi (vergi numarası kayıtlı değil).`],
    [
      durum.celisen,
      `${durum.celisen} levhada şirket kartında daha yüksek öncelikli onaylı bir NACE kaynağı var.`,
    ],
    [durum.reddedilen, `${durum.reddedilen} indirme alınmadı; nedeni listede yazıyor.`],
    [toplam && durum.eksikLevhali, `${durum.eksikLevhali} şirketin levhası henüz indirilmedi.`],
  ];
  const dikkat = warnings.flatMap(([count, text]) => (count ? [text] : []));
  const yolGosterme = [nextStep(durum)];
  // Without a row the level is eksik, even when refused downloads have put a warning in dikkat.
  if (!toplam) return { duzey: 'eksik', yargi: 'Onay bekleyen levha yok.', dikkat, yolGosterme };
  const yargi = `${toplam} levha indirildi: ${eslesti} eşleşti, ${eslesmedi} eşleşmedi, ${okunamadi} okunamadı.`;
  return { duzey: dikkat.length ? 'dikkat' : 'iyi', yargi, dikkat, yolGosterme };
}

/**
 * The first condition that holds wins: waiting suggestions come before an open window, and that
 * before the reasons why none can be opened.
 */
function nextStep({ etkin, pencereDestegi, pencereAcik, onaylanabilir }: OturumDurumu): string {
  if (onaylanabilir) return `${onaylanabilir} NACE önerisini inceleyip uygun olanları onaylayın.`;
  if (pencereAcik) return 'Açık pencerede portala girip levhaları PDF olarak indirin.';
  if (!pencereDestegi) return 'Bu bilgisayarda portal penceresi açılamıyor; levhaları tarayıcınızla indirin.';
  return etkin
    ? 'Levha penceresini açıp portala girin ve levhaları PDF olarak indirin.'
    : 'Dış bağlantı bu oturumda kapalı; levha penceresi açılamaz.';
}
