import { ArrowRightIcon, OctagonAlertIcon } from 'lucide-react';
import { type ReactNode, useId } from 'react';
import { classes } from '../classes.ts';
import { Notice } from '../form/notice.tsx';
import { Ayrinti } from '../page/ayrinti.tsx';
import { openScreen } from '../page/open-screen.ts';
import { StatusBadge } from '../page/status-badge.tsx';
import type { Tone } from '../page/tones.ts';
import { Skeleton } from '../primitives/surface.tsx';
import {
  type KritikMadde,
  normalizeOzet,
  type OzetBasligi,
  type OzetDikkati,
  type OzetGirdisi,
  type OzetHedefi,
  type OzetMaddesi,
  type OzetOnemi,
} from './ozet-girdisi.ts';

const OZET_BASLIKLARI: Readonly<Record<OzetBasligi, string>> = {
  neOluyor: 'Ne oluyor?',
  dikkat: 'Neye dikkat etmeli?',
  bekliyor: 'Sizi ne bekliyor?',
};
const ONEM: Readonly<Record<OzetOnemi, { ad: string; ton: Tone; serit: string }>> = {
  kritik: { ad: 'Kritik', ton: 'danger', serit: 'border-danger' },
  yuksek: { ad: 'Yüksek', ton: 'danger', serit: 'border-danger/60' },
  orta: { ad: 'Orta', ton: 'warning', serit: 'border-warning' },
  dusuk: { ad: 'Düşük', ton: 'info', serit: 'border-info' },
  bilgi: { ad: 'Bilgi', ton: 'neutral', serit: 'border-border' },
};

const frame = 'grid gap-3 rounded-lg border bg-surface px-4 py-3 shadow-raised';
/** The points to watch are the longest texts, and each has a badge before it. */
const columns = (watching: boolean) =>
  classes('grid gap-x-6 gap-y-4', watching ? 'lg:grid-cols-[3fr_5fr_3fr]' : 'lg:grid-cols-3');

/** A screen's summary: what is happening, what to watch, what to do. */
export function OzetSeridi({ girdi, className }: { girdi: OzetGirdisi; className?: string }) {
  const ozet = normalizeOzet(girdi);
  const ayrintilar = ozet.tasan.length + ozet.ayrintiDikkat.length + ozet.ayrintiBekliyor.length > 0;
  return (
    <section
      aria-label="Ekran özeti"
      data-testid="ozet-seridi"
      data-ozet-durum="hazir"
      className={classes(frame, girdi.kompakt && 'gap-2 text-sm', className)}
      {...girdi.veri}
    >
      <KritikBolgesi maddeler={ozet.kritik} fazla={ozet.kritikFazla} uyari={ozet.kritikUyari} />
      <div className={columns(!ozet.bosBasliklar.includes('dikkat'))}>
        <Bolum baslik="neOluyor">
          {ozet.neOluyor.map((madde) => (
            <Madde key={madde.metin} madde={madde} />
          ))}
          {ozet.rozetler.length > 0 && (
            <li data-testid={girdi.eskiTestKimligi} className="flex flex-wrap gap-2">
              {ozet.rozetler.map(({ metin, testId, ipucu }) => (
                <span key={metin} data-testid={testId}>
                  <StatusBadge label={metin} description={ipucu} hideSymbol />
                </span>
              ))}
            </li>
          )}
        </Bolum>
        <Bolum baslik="dikkat">
          {ozet.dikkat.map((madde) => (
            <DikkatMaddesi key={madde.metin} madde={madde} />
          ))}
        </Bolum>
        <Bolum baslik="bekliyor">
          {ozet.bekliyor.map((madde) => (
            <Madde key={madde.metin} madde={madde} />
          ))}
        </Bolum>
      </div>
      {ozet.kapsam.length + ozet.bilgi.length > 0 && (
        <div data-testid={girdi.kapsamTestKimligi} className="flex flex-wrap gap-x-4 text-muted text-xs">
          {[...ozet.kapsam, ...ozet.bilgi].map((metin) => (
            <p key={metin}>{metin}</p>
          ))}
        </div>
      )}
      {ayrintilar && (
        <Ayrinti>
          <ul className="grid gap-2 text-sm">
            {ozet.ayrintiDikkat.map((madde) => (
              <DikkatMaddesi key={madde.metin} madde={madde} />
            ))}
            {ozet.ayrintiBekliyor.map((madde) => (
              <Madde key={madde.metin} madde={madde} />
            ))}
            {ozet.tasan.map((metin) => (
              <li key={metin}>{metin}</li>
            ))}
          </ul>
        </Ayrinti>
      )}
    </section>
  );
}

/** Holds the strip's place while the screen still gathers what it has to say. */
export function OzetYukleniyor() {
  return (
    <section
      role="status"
      aria-label="Ekran özeti"
      aria-busy
      data-testid="ozet-seridi"
      data-ozet-durum="yukleniyor"
      className={frame}
    >
      <div className={columns(false)}>
        <Bolum baslik="neOluyor">
          <li>Özet hazırlanıyor.</li>
        </Bolum>
        <Bolum baslik="dikkat">
          <Skeleton className="h-4 w-3/4" />
        </Bolum>
        <Bolum baslik="bekliyor">
          <Skeleton className="h-4 w-1/2" />
        </Bolum>
      </div>
    </section>
  );
}

interface KritikProps {
  maddeler: readonly KritikMadde[];
  fazla?: OzetGirdisi['kritikFazla'] | null;
  uyari?: string | null;
}

/** Figures that contradict each other come before everything else. */
export function KritikBolgesi({ maddeler, fazla, uyari }: KritikProps) {
  if (!maddeler.length && !uyari) return null;
  return (
    <div className="grid gap-2">
      {uyari && <Notice tone="warning">{uyari}</Notice>}
      {maddeler.length > 0 && (
        <ul className="grid gap-2 rounded-md border border-danger/35 bg-danger-soft px-3 py-2">
          {maddeler.map(({ baslik, fark, neden, yer, kapsam, kod }) => (
            <li key={`${kod}:${baslik}:${kapsam}`} className="flex items-start gap-2">
              <OctagonAlertIcon aria-hidden className="mt-0.5 size-4 shrink-0 text-danger" />
              <div className="min-w-0">
                <p className="font-medium">
                  {baslik}
                  {fark && <span className="tabular-nums">: {fark}</span>}
                </p>
                <p className="text-sm">{neden}</p>
                <p className="text-muted text-xs">
                  {kapsam && `${kapsam} · `}
                  {yer.rota ? (
                    <HedefDugmesi hedef={{ ...yer, rota: yer.rota }}>{yer.etiket}</HedefDugmesi>
                  ) : (
                    yer.etiket
                  )}
                </p>
              </div>
            </li>
          ))}
          {fazla && (
            <li>
              <HedefDugmesi hedef={fazla.hedef}>{`${fazla.sayi} tutarsızlık daha`}</HedefDugmesi>
            </li>
          )}
        </ul>
      )}
    </div>
  );
}

function Bolum({ baslik, children }: { baslik: OzetBasligi; children: ReactNode }) {
  const id = useId();
  return (
    <section aria-labelledby={id} className="grid min-w-0 content-start gap-1.5">
      <h2
        id={id}
        data-testid="ozet-baslik"
        data-ozet-baslik={baslik}
        className="font-medium text-muted text-xs"
      >
        {OZET_BASLIKLARI[baslik]}
      </h2>
      <ul className="grid gap-1.5">{children}</ul>
    </section>
  );
}

function Madde({ madde }: { madde: OzetMaddesi }) {
  return (
    <li {...madde.veri}>
      <MaddeMetni madde={madde} />
      {madde.not && <span className="block text-muted text-xs">{madde.not}</span>}
    </li>
  );
}

function DikkatMaddesi({ madde }: { madde: OzetDikkati }) {
  const { ad, ton, serit } = ONEM[madde.onem];
  return (
    <li
      data-onem={madde.onem}
      className={classes('flex items-start gap-2 border-l-2 pl-2', serit)}
      {...madde.veri}
    >
      <StatusBadge label={ad} tone={ton} hideSymbol className="h-5 px-2" />
      <div className="min-w-0">
        <MaddeMetni madde={madde} />
        {madde.not && <span className="block text-muted text-xs">{madde.not}</span>}
      </div>
    </li>
  );
}

function MaddeMetni({ madde: { metin, hedef, testId } }: { madde: OzetMaddesi }) {
  return (
    <span data-testid={testId}>{hedef ? <HedefDugmesi hedef={hedef}>{metin}</HedefDugmesi> : metin}</span>
  );
}

function HedefDugmesi({ hedef: { rota, arama }, children }: { hedef: OzetHedefi; children: string }) {
  return (
    <button
      type="button"
      title="İlgili yere git"
      data-hedef-rota={rota}
      className="rounded-sm text-left text-accent hover:underline"
      onClick={() => openScreen(rota, arama)}
    >
      {children}
      <ArrowRightIcon aria-hidden className="ml-1 inline size-3.5" />
    </button>
  );
}
