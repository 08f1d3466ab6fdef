import { defined } from '../../money/defined.ts';
import { formatDateTR } from '../../text/dates.ts';
import { INCENTIVE_DEFINITIONS_VALID_FROM, KVK_32A_7555_VALID_FROM } from './parameter-codes.ts';

const ASGARI_KV_BELGE_TARIHI = defined(
  '2024-08-02',
  'KVK md. 32/C-3: yalnız bu tarihten önce alınmış belgelerle alınmayan vergi asgari vergiden düşülür.',
  '2025-01-01',
);

/** Later applications come under law 7555, if their certificate does; earlier ones never do. */
const KVK_32A_7555_BASVURU = defined(
  '2025-06-16',
  '7555 sayılı Kanun md. 18 yürürlüğü: bu tarihten önce başvurusu yapılmış ve reddedilmemiş olanlar hariç.',
  KVK_32A_7555_VALID_FROM,
);

export interface RejimGirdisi {
  basvuruTarihi?: string | null;
  belgeTarihi?: string | null;
  revizyonTarihi?: string | null;
  yatirimBaslangicTarihi?: string | null;
  kismiIsletmeTarihi?: string | null;
  tamIsletmeTarihi?: string | null;
  tamamlamaTarihi?: string | null;
  /** Counts only with a reason. */
  gecersizKilma?: { yeniRejim: boolean | null; asgariBelge: boolean | null; gerekce: string } | null;
}

export interface Rejim {
  /** The limits of law 7555; none when a date that decides isn't known. */
  yeniRejim: boolean | null;
  karar: '3305' | '9903' | null;
  asgariKvdenDusulmez: boolean | null;
  durum: 'turetildi' | 'gecersiz_kilindi';
  notlar: string[];
}

/** Those of law 7555 hold for certificates issued since it, unless they had been applied for before. */
function yeniRejimMi({ basvuruTarihi, belgeTarihi }: RejimGirdisi): boolean | null {
  if (!belgeTarihi) return null;
  if (belgeTarihi < KVK_32A_7555_VALID_FROM) return false;
  return basvuruTarihi ? basvuruTarihi >= KVK_32A_7555_BASVURU.value : null;
}

/** The date without which the regime can't be told. */
export const eksikRejimTarihi = ({ belgeTarihi }: RejimGirdisi): string =>
  belgeTarihi
    ? `${formatDateTR(KVK_32A_7555_VALID_FROM)} ve sonrasında alınan belgede müracaat tarihi gerekir.`
    : 'Belgenin düzenleme tarihi bilinmiyor.';

/** Which rules a certificate is under, by its dates. The decree is that of the day of application. */
export function rejimiTuret(girdi: RejimGirdisi): Rejim {
  const { basvuruTarihi, belgeTarihi, revizyonTarihi, gecersizKilma } = girdi;
  const applied = basvuruTarihi ?? belgeTarihi;
  const karar = applied ? (applied >= INCENTIVE_DEFINITIONS_VALID_FROM ? '9903' : '3305') : null;
  const cutOff = ASGARI_KV_BELGE_TARIHI.value;
  const yeniRejim = yeniRejimMi(girdi);
  const asgariKvdenDusulmez = belgeTarihi ? belgeTarihi >= cutOff : null;
  const notlar =
    asgariKvdenDusulmez === false && revizyonTarihi && revizyonTarihi >= cutOff
      ? [
          `Belge ${formatDateTR(revizyonTarihi)} tarihinde revize edildi. Yatırım tutarı artırıldıysa artan kısma düşen katkı asgari vergiden düşülmez; bu kısmı ayrıca değerlendirin.`,
        ]
      : [];
  const derived: Rejim = { yeniRejim, karar, asgariKvdenDusulmez, durum: 'turetildi', notlar };
  if (!gecersizKilma) return derived;
  if (!gecersizKilma.gerekce.trim())
    return { ...derived, notlar: [...notlar, 'Gerekçe yazılmadığı için elle seçilen rejim uygulanmadı.'] };
  return {
    karar,
    yeniRejim: gecersizKilma.yeniRejim ?? yeniRejim,
    asgariKvdenDusulmez: gecersizKilma.asgariBelge ?? asgariKvdenDusulmez,
    durum: 'gecersiz_kilindi',
    notlar: [...notlar, `Rejim elle değiştirildi; gerekçe: ${gecersizKilma.gerekce}`],
  };
}

export function rejimMetni({ yeniRejim, karar, asgariKvdenDusulmez, durum }: Rejim): string {
  if (yeniRejim === null) return 'Belirlenemedi';
  return [
    karar === '3305' ? '2012/3305' : (karar ?? 'Karar bilinmiyor'),
    yeniRejim ? 'yeni rejim (7555)' : 'eski rejim',
    `asgari KV: ${asgariKvdenDusulmez === false ? 'alınmayan vergi düşülür' : 'alınmayan vergi düşülmez'}`,
    ...(durum === 'gecersiz_kilindi' ? ['elle değiştirildi'] : []),
  ].join(' · ');
}
