// The sectors that an incentive certificate can support (decree 9903, art. 10/1 and annex 3).
import { DECISION_DATA, decisionBasis, type IncentiveDataset } from './dataset.ts';
import type { InvestmentKind } from './investment-kinds.ts';

/** All that is named has to hold. */
export interface SectorCondition {
  /**
   * The Turkish wording of the condition. For an open condition this is the sole place where its
   * thresholds stand, such as the 500 dairy cattle of 01.41.31.
   */
  text: string;
  /** Of the row's codes, those that it is about, or all but some. */
  codes?: readonly string[];
  /**
   * The reverse of `codes`: the condition is about the whole row but these. In row 17 the demand
   * to start from cellulose leaves out 17.21, 17.22.04 and 17.24.
   */
  notCodes?: readonly string[];
  /**
   * The kinds are alternatives: row 18 accepts either an expansion or a modernisation.
   */
  kinds?: readonly InvestmentKind[];
  /** The investment in lira: at least, or above. */
  atLeast?: number;
  /**
   * Exclusive, unlike `atLeast`. Exactly 100 million lira meets the condition of row 18, which
   * says at least, but not that of 10.83.01, which says above.
   */
  above?: number;
  /**
   * The condition holds only in these regions, as 82.2 does in region 6 alone. `freeRegions` works
   * the other way: it lifts a condition there and leaves it in force elsewhere, as row 17 does for
   * region 6.
   */
  regions?: readonly number[];
  /** In these regions there is no such condition. */
  freeRegions?: readonly number[];
  /**
   * The flags are typed `true` rather than boolean, so a condition either names the demand or
   * leaves it out; there is no `false` that could be read as forbidding a zone.
   */
  industrialZone?: true;
  /**
   * Used by the mining row, next to an open condition about licences that no flag could express.
   */
  outsideIstanbul?: true;
  /** Something in it only the applicant's papers tell. */
  open?: true;
}

/**
 * One row of the annex. Its codes share the exceptions and conditions, and a condition can narrow
 * itself to some of the codes through its own lists.
 */
export interface SupportedSector {
  /**
   * NACE codes at any depth, from a division such as 13 to a full code such as 24.10.08; a short
   * one stands for everything below it.
   */
  codes: readonly string[];
  /**
   * Codes carved out of the ones above: 10.1 is supported while 10.12.04, which lies below it, is
   * not. An exception may itself be a short code, like 11.05.
   */
  except: readonly string[];
  /**
   * Empty when the sector is supported without further terms, as for 14.
   */
  conditions: readonly SectorCondition[];
}

/**
 * The optional part of a row as it is written in the table; `except` is still one space-separated
 * string here and becomes a list in `sector`.
 */
interface Rest {
  except?: string;
  conditions?: readonly SectorCondition[];
}

/**
 * Splitting an empty string gives a list holding one empty string. The filter drops it, so a row
 * without exceptions gets an empty list and not an entry that every code starts with.
 */
const listOf = (codes: string) => codes.split(' ').filter(Boolean);

/**
 * Both defaults matter: the outer one allows a call with codes alone, the inner ones fill in
 * whichever part is left out. `sector('03.2')` gives codes ['03.2'] with no exceptions and no
 * conditions.
 */
const sector = (codes: string, { except = '', conditions = [] }: Rest = {}): SupportedSector => ({
  codes: listOf(codes),
  except: listOf(except),
  conditions,
});

/** A condition that the answers about an investment can't decide. */
const open = (text: string, codes?: string): SectorCondition => ({
  text,
  open: true,
  ...(codes && { codes: listOf(codes) }),
});

/**
 * Shared by the education and hospital rows. It has to stand below `open`, since a const function
 * can't be called before its declaration has run.
 */
const NOT_PUBLIC = open('kamu kurum ve kuruluşlarının yatırımları desteklenmez');
/**
 * Open because the codes of its row don't tell an outing from regular transport; only the
 * applicant can.
 */
const NO_PLEASURE_TRIPS = open('gezinti amaçlı taşımacılık desteklenmez');
/**
 * Keeps the thresholds legible: 30 * MILLION is 30,000,000 lira. These are plain numbers, not
 * Decimals.
 */
const MILLION = 1_000_000;

/**
 * Codes get a row of their own when their terms differ, and share one when they agree. Where only
 * part of a row is restricted, the condition names that part: in row 13, 13.10.12 needs a
 * modernisation above 500 million lira and 13.92.06 one above 100 million, while the other codes
 * of the row carry neither term. What isn't listed has no row at all: 10.72 and 10.73 are here,
 * 10.71 is not.
 */
export const supportedSectors: IncentiveDataset<{ sectors: readonly SupportedSector[] }> = {
  ...DECISION_DATA,
  code: 'tesvik.desteklenen-sektorler',
  title: 'Teşvik belgesiyle desteklenen sektörler (EK-3)',
  basis: decisionBasis(' madde 10/1 ve EK-3: Desteklenecek sektörler ve şartları'),
  source:
    'Sektörler NACE Rev.2.1 kodlarıyla, şartları kısaltılarak alındı. Başvurudan önce güncel EK-3 metniyle karşılaştırın.',
  data: {
    sectors: [
      sector('01.19.99', {
        conditions: [
          open(
            'yalnız sera (1. ve 2. bölgede 20, 3. bölgede 15, 4. ve 5. bölgede 10, 6. bölgede 5 dekar ve üzeri) ile yapay ışıkta kontrollü yetiştiricilik (katların toplamı 1.000 m²)',
          ),
        ],
      }),
      sector('01.41.31', {
        conditions: [open('dönemde en az 500 (4. ve 5. bölgede 300, 6. bölgede 150) büyükbaş süt hayvanı')],
      }),
      sector('01.42.09', { conditions: [open('dönemde en az 500 (6. bölgede 150) büyükbaş besi hayvanı')] }),
      sector('01.45.01', {
        conditions: [open('dönemde en az 2.500 (4. ve 5. bölgede 1.500, 6. bölgede 1.000) küçükbaş hayvan')],
      }),
      sector('01.47.01 01.47.03', {
        conditions: [
          open(
            'damızlıkta kuluçkahane, et tavukçuluğunda kesimhane; et ve yumurtada dönemde en az 200.000 (6. bölgede 100.000) hayvan',
          ),
        ],
      }),
      sector('03.2'),
      sector('05 06 07 08 09', {
        conditions: [
          { text: 'maden yatırımı İstanbul dışında olmalı', outsideIstanbul: true },
          open(
            'kendi ruhsat ve izniyle yapılan madencilik; I. grup madenler, altın, çakıl ve rödovanslı işletme desteklenmez, II. grup madende aynı ilde işleme de gerekir',
          ),
        ],
      }),
      sector('10.1', { except: '10.12.04' }),
      sector('10.20', { except: '10.20.06 10.20.08' }),
      sector('10.3', { conditions: [open('yalnız sarartma ve mumlama olan yatırım desteklenmez')] }),
      sector('10.4', { except: '10.41.11' }),
      sector('10.5', { conditions: [open('süt işlemede günde en az 5 ton kapasite')] }),
      sector('10.61.01 10.61.07 10.61.90 10.62.05 10.62.06'),
      sector('10.72', { conditions: [open('kadayıf ve yufka üretimi desteklenmez')] }),
      sector('10.73'),
      sector('10.8', {
        except: '10.89.01',
        conditions: [
          open('küp şeker üretimi desteklenmez', '10.81'),
          {
            text: 'yalnız 100 milyon ₺ üzerindeki tevsi ve modernizasyon yatırımları',
            codes: ['10.83.01'],
            kinds: ['tevsi', 'modernizasyon'],
            above: 100 * MILLION,
          },
        ],
      }),
      sector('10.92'),
      sector('11', { except: '11.01.01 11.01.02 11.05 11.06' }),
      sector('13', {
        conditions: [
          {
            text: 'yalnız 500 milyon ₺ üzerindeki modernizasyon yatırımları',
            codes: ['13.10.12'],
            kinds: ['modernizasyon'],
            above: 500 * MILLION,
          },
          {
            text: 'yalnız 100 milyon ₺ üzerindeki modernizasyon yatırımları',
            codes: ['13.92.06'],
            kinds: ['modernizasyon'],
            above: 100 * MILLION,
          },
        ],
      }),
      sector('14'),
      sector('15', {
        conditions: [
          {
            text: 'deri işleme (tabaklama) yalnız organize sanayi bölgesinde',
            codes: ['15.11'],
            industrialZone: true,
          },
        ],
      }),
      sector('16', { except: '16.11.03' }),
      sector('17', {
        conditions: [
          { text: '6. bölge dışında en az 30 milyon ₺ yatırım', freeRegions: [6], atLeast: 30 * MILLION },
          {
            text: '6. bölge dışında üretim selülozdan başlamalı',
            notCodes: ['17.21', '17.22.04', '17.24'],
            freeRegions: [6],
            open: true,
          },
        ],
      }),
      sector('18', {
        conditions: [
          {
            text: 'en az 100 milyon ₺ tutarında tevsi ve modernizasyon yatırımları',
            kinds: ['tevsi', 'modernizasyon'],
            atLeast: 100 * MILLION,
          },
        ],
      }),
      sector('19 20 21'),
      sector('22.1', { except: '22.11.19' }),
      sector('22.2', { conditions: [{ text: 'en az 100 milyon ₺ yatırım', atLeast: 100 * MILLION }] }),
      sector('23', { except: '23.12.03 23.32 23.5 23.6 23.7 23.99.05' }),
      sector('24.10.05', { conditions: [open('yalnız parlak çubuk üretimi')] }),
      sector('24.10.08'),
      sector('24.10.12', { conditions: [open('yüksek karbonlu ferromangan desteklenmez')] }),
      sector('24.4 24.5 25'),
      sector('26', {
        conditions: [
          open(
            'güneş paneli, yalnız ingot dilimleme veya daha önceki aşamadan üretilen hücreyle birlikte ve hücre kapasitesi kadar',
            '26.11',
          ),
        ],
      }),
      sector('27 28'),
      sector('29', { except: '29.20.06' }),
      sector('30', {
        except: '30.99.02',
        conditions: [open('tersane yatırımı desteklenmez; yatlar en az 24 metre olmalı', '30.1')],
      }),
      sector('31', { except: '31.00.06 31.00.09' }),
      sector('32', { except: '32.99.18 32.99.19 32.99.99' }),
      sector('33.12.03 33.16 33.17.01'),
      sector('35.11 35.12', {
        conditions: [
          open(
            'doğal gaz ve ithal kömürden elektrik üretimi desteklenmez; güneş enerjisinde en az 240 kW, modernizasyon hariç',
          ),
        ],
      }),
      sector('35.14.06'),
      sector('35.15.01', { conditions: [open('uygulama tebliğindeki şartlar')] }),
      sector('35.16 35.22.01 35.24'),
      sector('38', { except: '38.11.02' }),
      sector('49.1 49.2 49.5'),
      sector('50.10.13 50.30.08', { conditions: [NO_PLEASURE_TRIPS] }),
      sector('50.10.16'),
      sector('50.20', { except: '50.20.22' }),
      sector('50.40', { except: '50.40.07' }),
      sector('51', { except: '51.10.02 51.10.03' }),
      sector('52.10.02', { conditions: [open('1.000 m² üzerinde soğuk hava deposu')] }),
      sector('52.10.03', { conditions: [open('yalnız lisanslı depoculuk')] }),
      sector('52.10.04 52.22.06 52.22.08 52.23.03 52.23.04'),
      sector('52.24', {
        conditions: [open('5.000 m² kapalı alan ve antrepo izni'), open('L2 yetki belgesi', '52.24.10')],
      }),
      sector('55.1', {
        conditions: [open('otel, tatil köyü, butik otel veya özel konaklama tesisinde en az 50 oda')],
      }),
      sector('55.90.01', { conditions: [open('yalnız en az 200 kişilik öğrenci yurtları')] }),
      sector('62.1'),
      sector('63.1', {
        conditions: [open('uygulama tebliğindeki şartları taşıyan, en az 500 kW gücünde veri merkezi')],
      }),
      sector('71.2', {
        except: '71.20.05',
        conditions: [
          open('orta-yüksek ve yüksek teknolojiye hizmet eden ya da ihracatçı birliklerinin test merkezi'),
        ],
      }),
      sector('72.1 75.00.02'),
      sector('82.2', { conditions: [{ text: 'yalnız 6. bölgede', regions: [6] }] }),
      sector('85', {
        except: '85.32.14 85.32.15 85.32.16 85.32.90 85.33 85.4 85.5 85.6',
        conditions: [NOT_PUBLIC],
      }),
      sector('86.1', { conditions: [NOT_PUBLIC] }),
      sector('87', { except: '87.9' }),
      sector('88.91'),
    ],
  },
};
