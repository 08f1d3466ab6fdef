/*
 * Puts the state of reconciliation letters into words. One part describes a single letter, by the
 * side of its balance and by a badge with label and tone; the other turns the counts of a period's
 * letters into a summary of what is going on, what needs attention and what to do next. All of it
 * is computed from the arguments alone.
 */
import type { OzetDikkati, OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { Tone } from '#kit/page/tones.ts';
import type { CariMektup, MektupSayilari } from '#shared/contracts/musteri/cari-mutabakat.ts';
import { bakiyeYonu } from '#shared/musteri/mektup/balances.ts';
import { CARI_MUTABAKAT_ASAMA_ADLARI, CARI_MUTABAKAT_YANIT_ADLARI } from '#shared/musteri/mektup/codes.ts';
import { formatMoneyMinor } from '#shared/text/display.ts';
import { holding } from '../common/actions.tsx';

const MEKTUP_OZET_KAPSAMI = 'Seçili şirketin ve dönemin arşivde olmayan mektupları.';

/**
 * Told from our side: a debit balance on the account means that the other party owes us. The keys
 * are the results of bakiyeYonu.
 */
export const SIDES = {
  alacakli: 'biz alacaklıyız (borç bakiyesi)',
  borclu: 'biz borçluyuz (alacak bakiyesi)',
  sifir: 'bakiye yok',
};

/**
 * The sign is spoken by the words, so the amount goes without it: a balance of -5000 is formatted
 * as 5000 and followed by the side that bakiyeYonu finds for -5000.
 */
export const bakiyeYonuMetni = ({ bakiyeMinor, para }: Pick<CariMektup, 'bakiyeMinor' | 'para'>): string =>
  `${formatMoneyMinor(Math.abs(bakiyeMinor), para)} · ${SIDES[bakiyeYonu(bakiyeMinor)]}`;

/**
 * The first test that holds wins, so the order is the rule: archived, disagreed, answered, late,
 * sent, and prepared as the rest.
 */
export function mektupRozeti({ status, asama, yanit, gecikti }: CariMektup): {
  label: string;
  tone: Tone;
  description?: string;
} {
  if (status === 'arsiv') return { label: 'Arşivde', tone: 'neutral' };
  if (yanit === 'mutabik_degil')
    return {
      label: CARI_MUTABAKAT_YANIT_ADLARI.mutabik_degil,
      tone: 'danger',
      description: 'Karşı taraf farklı bakiye bildirdi.',
    };
  // Must stay below the test for mutabik_degil: an answer that gets this far is shown as
  // agreement.
  if (asama === 'yanit_geldi') return { label: CARI_MUTABAKAT_YANIT_ADLARI.mutabik, tone: 'success' };
  // Stands before the test for gonderildi, or a sent letter that is overdue would look like any
  // other sent one.
  if (gecikti)
    return {
      label: 'Yanıt gecikti',
      tone: 'warning',
      description: 'Hatırlatma tarihi geçti, yanıt gelmedi.',
    };
  if (asama === 'gonderildi') return { label: CARI_MUTABAKAT_ASAMA_ADLARI.gonderildi, tone: 'info' };
  return {
    label: CARI_MUTABAKAT_ASAMA_ADLARI.hazirlandi,
    tone: 'neutral',
    description: 'Henüz gönderildi olarak işaretlenmedi.',
  };
}

export function mektupOzetiOlustur({
  toplam,
  hazirlandi,
  yanitBekleyen,
  yanitGelen,
  mutabik,
  farkli,
  gecikmis,
  gorevsizFarkli,
}: MektupSayilari): OzetGirdisi {
  // Letters not yet marked as sent count as unanswered too: 2 prepared and 3 awaiting an answer
  // make 5.
  const unanswered = hazirlandi + yanitBekleyen;
  // With 1 prepared, 1 awaited, 3 answered, 1 differing and 2 agreed of 5, the state reads "Toplam
  // 5 mektup: 2 mektuba yanıt gelmedi, 1 mektupta fark var, 2 mektup mutabık."
  const parts = holding(
    unanswered > 0 &&
      (yanitGelen ? `${unanswered} mektuba yanıt gelmedi` : 'Henüz hiçbir mektuba yanıt gelmedi'),
    farkli > 0 && `${farkli} mektupta fark var`,
    mutabik > 0 && `${mutabik} mektup mutabık`,
  );
  const state = parts.length ? `Toplam ${toplam} mektup: ${parts.join(', ')}.` : 'Yanıt bekleyen mektup yok.';
  // A total of 0 gets its own sentence, since "no letter awaits an answer" would hide that none
  // was made.
  return {
    neOluyor: [toplam ? state : 'Bu dönem için henüz cari mutabakat mektubu hazırlanmadı.'],
    dikkat: holding<OzetDikkati>(
      gorevsizFarkli > 0 && {
        onem: 'yuksek',
        metin: `${gorevsizFarkli} mektupta karşı taraf mutabık değil ve fark için görev açılmadı.`,
      },
      gecikmis > 0 && {
        onem: 'orta',
        metin: `${gecikmis} mektupta hatırlatma tarihi geçti ama yanıt gelmedi.`,
      },
      hazirlandi > 0 && {
        onem: 'dusuk',
        metin: `${hazirlandi} mektup hazırlandı ama gönderildi olarak işaretlenmedi. Program dosyayı kendisi göndermez.`,
      },
    ),
    bekliyor: holding(
      hazirlandi > 0 &&
        `${hazirlandi} mektubun PDF ya da Word dosyasını alıp karşı tarafa kendiniz gönderin; sonra "Gönderildi" olarak işaretleyin.`,
      yanitBekleyen > 0 &&
        `${yanitBekleyen} mektubun yanıtı bekleniyor; yanıt gelince "Yanıt gir" ile kaydedin.`,
      gorevsizFarkli > 0 &&
        `Fark olan ${gorevsizFarkli} mektup için görev açın ve farkın nedenini araştırın.`,
    ),
    kapsam: [MEKTUP_OZET_KAPSAMI],
  };
}
