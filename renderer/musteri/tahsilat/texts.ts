/*
 * Turns promises and their counts into the filters, badges and summary sentences shown on the
 * collection screens. These are plain functions without state: the badge and filter rules look at
 * one promise, while the summary is built from the counts and inconsistency texts it is given.
 */
import type { OzetDikkati, OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { Tone } from '#kit/page/tones.ts';
import type { SozSayilari, TahsilatSozu } from '#shared/contracts/musteri/tahsilat-sozu.ts';
import { TAHSILAT_SOZU_ASAMA_ADLARI } from '#shared/musteri/promises.ts';
import { isOpenPromise } from '#shared/nakit/promises/promise-pool.ts';
import { holding } from '../common/actions.tsx';

const TAHSILAT_OZET_KAPSAMI = 'Seçili şirketin arşivde olmayan tahsilat sözleri.';
const CASH_PLAN = '/nakit/nakit-plani';

export const SOZ_SUZGECLERI = {
  acik: 'Açık sözler',
  geciken: 'Tarihi geçenler',
  bu_hafta: 'Bu hafta',
  sonuclanan: 'Sonuçlananlar',
  tumu: 'Bütün sözler',
};

/**
 * An archived promise is not open, even if its stage still is.
 */
export const isOpen = ({ status, asama }: TahsilatSozu): boolean =>
  status === 'aktif' && isOpenPromise({ stage: asama });

/**
 * 'tumu' has no entry on purpose of the lookup below: a key not found here accepts every promise.
 */
const FILTERS: Readonly<Record<string, (promise: TahsilatSozu) => boolean>> = {
  acik: isOpen,
  geciken: ({ gecikti }) => gecikti,
  bu_hafta: ({ buHafta }) => buHafta,
  // Looks at the stage alone, so an archived promise that was settled matches as well, unlike in
  // 'acik'.
  sonuclanan: ({ asama }) => !isOpenPromise({ stage: asama }),
};

export const sozSuz = (promises: readonly TahsilatSozu[], filter: string): TahsilatSozu[] =>
  promises.filter(FILTERS[filter] ?? (() => true));

/**
 * The order of the checks decides which fact wins. An archived promise with 5000 left reads
 * 'Arşivde', not partly collected, and a partly collected one is not reported as overdue. Only
 * when none of these apply does the stage give the label and tone.
 */
export function sozRozeti({ status, asama, kalanMinor, gecikti }: TahsilatSozu): {
  label: string;
  tone: Tone;
  description?: string;
} {
  if (status === 'arsiv') return { label: 'Arşivde', tone: 'neutral' };
  if (kalanMinor !== null)
    return {
      label: 'Kısmen tahsil edildi',
      tone: 'warning',
      description: 'Gerçekleşen tutar söz tutarından az.',
    };
  if (gecikti)
    return { label: 'Tarihi geçti', tone: 'danger', description: 'Söz tarihi geçti, tahsilat işlenmedi.' };
  const tones = {
    tahsil_edildi: 'success',
    tutulmadi: 'danger',
    ertelendi: 'warning',
    bekliyor: 'info',
  } as const;
  return { label: TAHSILAT_SOZU_ASAMA_ADLARI[asama], tone: tones[asama] };
}

/**
 * With no open promise, 3 collected and 1 broken give "4 söz sonuçlandı" and the split; with none
 * settled either, it says that nothing has been recorded.
 */
function stateOf({
  acik,
  planda,
  buHafta,
  gecikmis,
  ertelendi,
  tahsilEdildi,
  tutulmadi,
}: SozSayilari): string {
  const settled = tahsilEdildi + tutulmadi;
  if (!acik)
    return settled
      ? `Bekleyen söz yok; ${settled} söz sonuçlandı (${tahsilEdildi} tahsil edildi, ${tutulmadi} tutulmadı).`
      : 'Henüz tahsilat sözü kaydedilmedi.';
  // The first part has no condition, so the joined sentence has something after its colon even
  // when the other counts are zero.
  const parts = holding(
    `${planda} söz nakit planına giriyor`,
    buHafta > 0 && `${buHafta} söz bu hafta`,
    gecikmis > 0 && `${gecikmis} sözün tarihi geçti`,
    ertelendi > 0 && `${ertelendi} söz ertelendi`,
  );
  return `${acik} açık söz var: ${parts.join(', ')}.`;
}

/**
 * A count above zero adds both a warning and a matching next step: 2 overdue promises alone give
 * one entry under `dikkat` and one under `bekliyor`. Each inconsistency text becomes its own
 * critical entry, with no difference amount.
 */
export function tahsilatOzetiOlustur(counts: SozSayilari, tutarsizliklar: readonly string[]): OzetGirdisi {
  const { gecikmis, buHafta, ciftUyarisi } = counts;
  return {
    neOluyor: [stateOf(counts)],
    dikkat: holding<OzetDikkati>(
      gecikmis > 0 && {
        onem: 'yuksek',
        metin: `${gecikmis} sözün tarihi geçti ve tahsilat işlenmedi. Bu sözler nakit planına alınmıyor; plan bu tutarları beklemiyor.`,
      },
      ciftUyarisi > 0 && {
        onem: 'orta',
        hedef: { rota: CASH_PLAN },
        metin: `${ciftUyarisi} söz, aynı tutarlı bir beklenen tahsilat kalemi ya da portföy çekiyle aynı alacak olabilir; ikisi de planda olduğu için tahsilat iki kez sayılıyor olabilir.`,
      },
    ),
    bekliyor: holding(
      gecikmis > 0 &&
        `Tarihi geçen ${gecikmis} sözü "tahsil edildi", "ertelendi" ya da "tutulmadı" olarak işleyin.`,
      buHafta > 0 && `Bu hafta tarihi gelen ${buHafta} sözün tahsilatını kontrol edin.`,
      ciftUyarisi > 0 &&
        'Çift sayım uyarısı olan sözleri ilgili beklenen tahsilat kalemine bağlayın ya da birini kapatın.',
    ),
    kritik: tutarsizliklar.map((neden) => ({
      baslik: 'Söz listesi ile nakit planı toplamı farklı',
      fark: null,
      neden,
      yer: { etiket: '13 Haftalık Nakit Planı', rota: CASH_PLAN },
    })),
    kapsam: [TAHSILAT_OZET_KAPSAMI],
  };
}
