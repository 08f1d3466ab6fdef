/*
 * Lays out one summary from top to bottom: how current it is, its assessment, the kind of book,
 * the monthly table, withheld tax, rates, checks and limits. Sonuc splits the result into the
 * figures and the facts about their storage and hands each part to a component that keeps no
 * state. The texts come ready in the data; what is decided here is which badge fits a state and
 * which sections appear.
 */
import { BulletList } from '#kit/fields/bullet-list.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { Figure } from '#kit/figures/figure.tsx';
import { Ayrinti } from '#kit/page/ayrinti.tsx';
import { StatusBadge } from '#kit/page/status-badge.tsx';
import type { Tone } from '#kit/page/tones.ts';
import type { GelirGiderSonucu, KaliciBilgi } from '#shared/contracts/kaynak/gelir-gider.ts';
import type { GelirGiderKontrolu, GelirGiderOzetiDto } from '#shared/kaynak/gelir-gider/schema.ts';
import { BOOK_TYPE_LABELS } from '#shared/sirket/companies/book-types.ts';
import { ZirveDegerlendirmeKutusu } from '../../../veri/kaynaklar/zirve-degerlendirme-kutusu.tsx';
import { AylikTablo, OranTablosu } from './tablolar.tsx';

/**
 * Requires an entry for every member of the state union, so a state added to the contract fails
 * the type check until it has a badge.
 */
type Badges<State extends string> = Readonly<Record<State, { label: string; tone: Tone }>>;

/**
 * Being current and being served from the record are separate matters: a stored summary can be up
 * to date, which is why the origin has a badge of its own.
 */
const CURRENCY_BADGES: Badges<KaliciBilgi['guncellik']> = {
  guncel: { label: 'Kayıtlı özet güncel', tone: 'success' },
  guncel_degil: { label: 'Kayıtlı özet güncel değil', tone: 'warning' },
  dogrulanamadi: { label: 'Güncellik doğrulanamadı', tone: 'warning' },
};

/**
 * A check that could not be carried out is neutral, as it speaks neither for nor against the data.
 */
const CHECK_BADGES: Badges<GelirGiderKontrolu['durum']> = {
  gecti: { label: 'Geçti', tone: 'success' },
  bilgi: { label: 'Bilgi', tone: 'info' },
  uyari: { label: 'Uyarı', tone: 'warning' },
  yapilamadi: { label: 'Denetlenemedi', tone: 'neutral' },
};

interface Props {
  sonuc: GelirGiderSonucu;
  /** A copy is there to be read again. */
  readable: boolean;
}

/**
 * The rates and the checks are dropped when their lists are empty, while the withheld tax and the
 * limits are shown in any case.
 */
export function Sonuc({ sonuc: { ozet, kalici }, readable }: Props) {
  return (
    <div className="grid grid-cols-1 gap-4 text-sm">
      <KaliciDurum kalici={kalici} readable={readable} />
      <ZirveDegerlendirmeKutusu degerlendirme={ozet.degerlendirme} />
      <BookKind ozet={ozet} />
      <AylikTablo ozet={ozet} />
      <div className="flex flex-wrap gap-x-8 gap-y-1">
        <div className="flex items-center gap-2">
          Hasılattan kesilen stopaj (doğrulanmalı): <Figure value={ozet.stopaj.gelir} />
        </div>
        <div className="flex items-center gap-2">
          Giderlerde kesilen stopaj (doğrulanmalı): <Figure value={ozet.stopaj.gider} />
        </div>
      </div>
      {ozet.oranlar.length > 0 && <OranTablosu oranlar={ozet.oranlar} />}
      {ozet.kontroller.length > 0 && <Checks checks={ozet.kontroller} />}
      <Notice>
        <BulletList items={ozet.sinirlar} emptyText="" />
      </Notice>
    </div>
  );
}

/**
 * The warning needs both conditions: the summary is not known to be current and there is no copy
 * to read again. With guncel_degil and a readable copy the badges suffice, since the card offers
 * its button; without the copy the user is told how to bring it back.
 */
function KaliciDurum({ kalici, readable }: { kalici: KaliciBilgi; readable: boolean }) {
  return (
    <div className="grid gap-2">
      <div className="flex flex-wrap items-center gap-2">
        <StatusBadge {...CURRENCY_BADGES[kalici.guncellik]} />
        <StatusBadge
          label={kalici.kaynak === 'kalici_kayit' ? 'Kayıttan gösteriliyor' : 'Kopyadan şimdi okundu'}
        />
        <p className="text-muted">{kalici.mesaj}</p>
      </div>
      {kalici.guncellik !== 'guncel' && !readable && (
        <Notice tone="warning">
          Bu dönemin Zirve kopyası artık hazır görünmüyor; yeniden okumak için önce Veri &gt; Kaynaklar
          ekranından klasörü yeniden ekleyin. O zamana kadar kayıtlı rakamlar olduğu gibi gösterilir.
        </Notice>
      )}
    </div>
  );
}

/**
 * The registered kind of book and the trial balance are judged apart from each other, so a book
 * without a registered kind can still show that a trial balance is available.
 */
function BookKind({ ozet: { defter, mizan } }: { ozet: GelirGiderOzetiDto }) {
  return (
    <div className="grid gap-1">
      <div className="mb-1 flex flex-wrap gap-2">
        <StatusBadge
          label={`Defter türü: ${defter.kayitli ? BOOK_TYPE_LABELS[defter.kayitli] : 'kayıtlı değil'}`}
        />
        {mizan.var ? (
          <StatusBadge label="Mizan alınabilir" tone="success" />
        ) : (
          <StatusBadge label="Mizan yok, gelir–gider özeti var" tone="warning" />
        )}
      </div>
      <p className="text-muted">{defter.mesaj}</p>
      <p className="text-muted">{mizan.mesaj}</p>
    </div>
  );
}

/**
 * Each item spans both columns and takes over the list's own tracks, so the messages line up
 * although the badges differ in width. The title carries the count, for instance "3 madde" for
 * three checks.
 */
const Checks = ({ checks }: { checks: readonly GelirGiderKontrolu[] }) => (
  <Ayrinti baslik={`Veri denetimi (${checks.length} madde)`}>
    <ul className="grid grid-cols-[auto_1fr] items-baseline justify-items-start gap-x-3 gap-y-2">
      {checks.map(({ kod, ad, durum, mesaj }) => (
        <li key={kod} className="col-span-2 grid grid-cols-subgrid items-baseline justify-items-start">
          <StatusBadge {...CHECK_BADGES[durum]} />
          <p>
            <strong className="font-semibold">{ad}:</strong> {mesaj}
          </p>
        </li>
      ))}
    </ul>
  </Ayrinti>
);
