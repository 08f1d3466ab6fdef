/*
 * Turns note figures into the Turkish texts of the page header and the due date badge. The summary
 * counts each direction separately, then builds the state, the warnings and the next steps from
 * those counts. The badge works on a single note.
 */
import type { OzetDikkati, OzetGirdisi } from '#kit/ozet/ozet-girdisi.ts';
import type { Tone } from '#kit/page/tones.ts';
import type { NoteMaturities, PromissoryNote } from '#shared/contracts/musteri/senet.ts';
import { SENET_BU_HAFTA_KOVASI } from '#shared/musteri/senet/maturities.ts';
import { SENET_IZLEME_DURUMLARI, type SenetYonu } from '#shared/musteri/senet/notes.ts';
import { holding } from '../common/actions.tsx';

const SENET_OZET_KAPSAMI = 'Seçili şirketlerin bugün açık olan senetleri.';

/**
 * A direction or a weekly bucket that is missing from the summary counts as zero, so the texts
 * below need no checks of their own.
 */
function countsOf(yonler: readonly NoteMaturities[], yon: SenetYonu) {
  const own = yonler.find(({ direction }) => direction === yon);
  return {
    acik: own?.acikAdet ?? 0,
    gecmis: own?.gecmisAdet ?? 0,
    izleme: own?.izlemeAdet ?? 0,
    buHafta: own?.kovalar.find(({ id }) => id === SENET_BU_HAFTA_KOVASI)?.adet ?? 0,
  };
}

export function senetOzetiOlustur(yonler: readonly NoteMaturities[], recordCount: number): OzetGirdisi {
  const [alacak, borc] = [countsOf(yonler, 'alacak'), countsOf(yonler, 'borc')];
  const buHafta = alacak.buHafta + borc.buHafta;
  // Open notes decide the wording. With none open and 4 records, the text says that all 4 are
  // settled. The case of no records is handled where this text is used.
  const state =
    alacak.acik + borc.acik
      ? `Hesapta ${alacak.acik} açık alacak senedi ve ${borc.acik} açık borç senedi var.`
      : `${recordCount} senet kaydı var ama hesapta açık senet kalmadı; hepsi sonuçlanmış.`;
  // Each condition gives either a text or false. These entries become high priority warnings and
  // come before the weekly one.
  const urgent = holding(
    alacak.gecmis > 0 &&
      `${alacak.gecmis} alacak senedinin vadesi geçti ama sonucu işaretlenmedi (tahsil, protesto ya da iade).`,
    borc.gecmis > 0 && `${borc.gecmis} borç senedinin vadesi geçti ve hâlâ ödenmemiş görünüyor.`,
    alacak.izleme > 0 &&
      `${alacak.izleme} alacak senedi protestolu; hesapta açık duruyor ve izlenmeli (tahsil, icra takibi ya da şüpheli alacağa aktarma).`,
    borc.izleme > 0 && `${borc.izleme} borç senedi protestolu; ödenene kadar borç hesapta açık duruyor.`,
  );
  return {
    neOluyor: [recordCount ? state : 'Henüz senet kaydı yok.'],
    dikkat: holding<OzetDikkati>(
      ...urgent.map((metin): OzetDikkati => ({ onem: 'yuksek', metin })),
      buHafta > 0 && {
        onem: 'orta',
        metin: `Bu hafta ${buHafta} senedin vadesi doluyor (${alacak.buHafta} alacak, ${borc.buHafta} borç).`,
      },
    ),
    bekliyor: holding(
      alacak.gecmis + borc.gecmis > 0 &&
        'Vadesi geçen senetlerin sonucunu satırdaki "Durumu değiştir" ile kaydedin.',
      alacak.izleme > 0 &&
        'Protestolu alacak senetlerinin takibini sürdürün; tahsil edilince durumu "Tahsil edildi" yapın.',
      alacak.buHafta > 0 && 'Bu hafta vadesi dolan alacak senetlerini tahsil için takip edin.',
      borc.buHafta > 0 && 'Bu hafta vadesi dolan borç senetlerinin ödemesini hazırlayın.',
    ),
    kapsam: [SENET_OZET_KAPSAMI],
  };
}

const SOON_DAYS = 7;

/**
 * The order of the checks matters: a protested note gets its badge whatever its due date. For
 * other open notes, -3 days gives "3 gün geçti", 0 gives "Bugün", 5 gives "5 gün" and 8 gives no
 * badge. Closed notes and notes without a day count get none.
 */
export function dueBadge({ acik, status, daysLeft }: PromissoryNote): { label: string; tone: Tone } | null {
  if (SENET_IZLEME_DURUMLARI.includes(status)) return { label: 'Protestolu, izlenmeli', tone: 'danger' };
  if (!acik || daysLeft === null || daysLeft > SOON_DAYS) return null;
  if (daysLeft < 0) return { label: `${-daysLeft} gün geçti`, tone: 'danger' };
  return { label: daysLeft ? `${daysLeft} gün` : 'Bugün', tone: 'warning' };
}
