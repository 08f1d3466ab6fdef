import type { TitledDeclaration } from '../../belge/taninma/beyanname/declaration-kind.ts';

const PAYABLE_VAT = ['odenmesi gereken katma deger vergisi', 'odenmesi gereken kdv', 'odenecek kdv'];
const COMMERCIAL_PROFIT = ['ticari bilanco kari', 'ticari kar'];

export const COMMERCIAL_LOSS = ['ticari bilanco zarari', 'ticari zarar'];

/** How the forms call their totals, folded and in order of preference. */
export const TOTAL_LABELS: Readonly<Record<TitledDeclaration, Readonly<Record<string, readonly string[]>>>> =
  {
    kdv1: {
      matrahMinor: ['matrah toplami', 'toplam matrah'],
      hesaplananMinor: ['toplam katma deger vergisi', 'hesaplanan katma deger vergisi', 'hesaplanan kdv'],
      indirilecekMinor: ['indirimler toplami', 'toplam indirilecek kdv', 'indirilecek kdv toplami'],
      odenecekMinor: PAYABLE_VAT,
      // The form also shows the VAT that was carried over from the last period.
      devredenMinor: ['sonraki doneme devreden'],
      iadeMinor: ['iade edilmesi gereken katma deger vergisi', 'iade edilmesi gereken kdv'],
      tevkifatliAlimMinor: ['tevkifatli alimlar', 'tevkifata tabi alimlar'],
    },
    kdv2: {
      matrahMinor: ['toplam katma deger vergisi matrahi', 'matrah toplami', 'toplam matrah'],
      odenecekMinor: [...PAYABLE_VAT, 'tevkif edilen katma deger vergisi', 'tevkif edilen kdv'],
    },
    muhtasar: {
      toplamMinor: [
        'gelir vergisi kesintisi toplami',
        'kesinti tutari toplami',
        'toplam kesinti',
        'kesilen vergi',
      ],
      odenecekMinor: ['terkin sonrasi kalan vergi', 'odenmesi gereken vergi', 'odenecek vergi'],
      matrahMinor: ['odemelerin gayrisafi tutari', 'gayrisafi tutar toplami', 'matrah toplami'],
    },
    gecici: {
      matrahMinor: ['gecici vergi matrahi'],
      hesaplananMinor: ['hesaplanan gecici vergi'],
      indirilecekMinor: [
        'mahsup edilecek gecici vergi ve tevkifat',
        'mahsup edilecek tevkifat',
        'mahsup edilecek vergi',
      ],
      odenecekMinor: ['odenecek gecici vergi', 'odenmesi gereken gecici vergi'],
      ticariKarMinor: COMMERCIAL_PROFIT,
    },
    kurumlar: {
      ticariKarMinor: COMMERCIAL_PROFIT,
      matrahMinor: ['kurumlar vergisi matrahi', 'donem safi kurum kazanci'],
      hesaplananMinor: ['hesaplanan kurumlar vergisi'],
      odenecekMinor: ['odenmesi gereken kurumlar vergisi', 'odenecek kurumlar vergisi'],
    },
    ba: { toplamMinor: ['mal ve hizmet alim bedeli toplami', 'toplam mal ve hizmet', 'genel toplam'] },
    bs: { toplamMinor: ['mal ve hizmet satis bedeli toplami', 'toplam mal ve hizmet', 'genel toplam'] },
  };

/** Lines that hold a total's label and tell another period's amount. */
export const EARLIER_PERIODS = /onceki donem(ler)?de hesaplanan|onceki donemden devreden/;
