/*
 * Shows the firms and years found in a GMS.NET backup and imports the ticked ones. The listing is
 * read once per token through a job; the ticks are then joined with it to give `chosen`, from
 * which the needed consents, the missing book types and the reason for blocking the button are all
 * derived on each render. useGmsImport carries out the transfer with the same job and supplies
 * progress and summary. Afterwards the listing is read again, so that its marks of what was
 * transferred are current.
 */
import { useQuery } from '@tanstack/react-query';
import { useState } from 'react';
import { Card } from '#kit/fields/card.tsx';
import { CheckField } from '#kit/fields/controlled-fields.tsx';
import { Notice } from '#kit/fields/notice.tsx';
import { ProgressLine } from '#kit/fields/progress-line.tsx';
import { eachText } from '#kit/messages/each-text.ts';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { ActionButton } from '#kit/page/action-button.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import type { GmsFirmView, GmsTransfer } from '#shared/contracts/kaynak/gms-yedek.ts';
import { bosKunye } from '#shared/kaynak/kunye/kunye.ts';
import { defterSorulurMu } from '#shared/kaynak/kunye/sirket-karti.ts';
import type { BookType } from '#shared/sirket/companies/book-types.ts';
import { formatDate } from '#shared/text/dates.ts';
import { formatInteger } from '#shared/text/display.ts';
import { call } from '../../../app/api/call.ts';
import { DefterTuruAlani } from '../defter-turu-alani.tsx';
import { KaynakJobPanel } from '../kaynak-job-panel.tsx';
import { ResultLine } from '../ortam/result-line.tsx';
import { useKaynakJob } from '../use-kaynak-job.ts';
import { useGmsImport } from './use-gms-import.ts';

interface Props {
  /**
   * Identifies the backup in both calls and in the query key. BackupPanel also uses it as React
   * key, so ticks and consents start afresh with another file.
   */
  token: string;
  fileName: string;
  /** Why the user can't open a company. */
  createReason: string | null;
  onAktarildi?(summary: GmsTransfer): void;
}

/** Stands for all firms that have no choice of their own. */
const ORTAK = '';

type Year = GmsFirmView['yillar'][number];

/**
 * Joins firm and year, so that 2024 of firm 'A1' ('A1/2024') is ticked apart from 2024 of firm
 * 'B2'.
 */
const keyOf = (firm: GmsFirmView, { yil }: Year) => `${firm.key}/${yil}`;

/** The firms and years of a GMS.NET backup, imported straight from the file. */
export function GmsYedekPaneli({ token, fileName, createReason, onAktarildi }: Props) {
  // Serves both the listing and the import, so `job.active` blocks a new import while either is
  // running.
  const job = useKaynakJob();
  // Under a key of its own: no change of data has the whole backup read again.
  const listing = useQuery({
    queryKey: [{ gmsYedegi: token }],
    // Run as a job so that KaynakJobPanel can follow it. With an infinite `staleTime` the result
    // doesn't go stale by age; a fresh read comes from the explicit refetches.
    queryFn: () => job.run('gms-kunye', (jobId) => call('gmsYedek.kunye', { token, jobId })),
    staleTime: Number.POSITIVE_INFINITY,
    retry: false,
  });
  // While `progress` is set, the year checkboxes are locked and the stop button is shown. Its
  // counts also drive the bar: 3 of 12 gives 0.25.
  const { progress, summary, start, stop } = useGmsImport(job, onAktarildi);
  // A missing key means unticked. The ticks are kept apart from the listing and so survive its
  // refetch after an import.
  const [ticked, setTicked] = useState<Readonly<Record<string, boolean>>>({});
  // This consent and the next one are demanded by `obstacle` only when the chosen firms call for
  // them, and both are sent along with the import.
  const [yeniSirketAc, setYeniSirketAc] = useState(false);
  const [arsivdenCikar, setArsivdenCikar] = useState(false);
  const [defterTurleri, setDefterTurleri] = useState<Readonly<Record<string, BookType | null>>>({});
  // The defaults give empty lists while the listing is loading or has failed, so the derived
  // values below need no checks of their own.
  const { firmalar = [], uyarilar = [], yedekTarihi } = listing.data ?? {};
  // Goes from the listing to the ticks, not the other way round: a tick whose firm-year isn't in
  // the current listing is left out.
  const chosen = firmalar.flatMap((firm) =>
    firm.yillar.filter((year) => ticked[keyOf(firm, year)]).map(({ yil }) => ({ firm, yil })),
  );
  const needsCard = chosen.some(({ firm }) => !firm.kayitliSirket);
  // One entry per firm, however many years are ticked: 2023 and 2024 of one firm ask for its book
  // type once. The Set works by identity, which holds because `chosen` refers to the listing's own
  // firm objects.
  const bookless = [...new Set(chosen.map(({ firm }) => firm))].filter(
    (firm) => !firm.kayitliSirket && defterSorulurMu(bosKunye(firm)),
  );
  // The firm's own choice comes first, then the shared one. An own choice of null falls through to
  // the shared one as well.
  const defterOf = (firm: GmsFirmView) => defterTurleri[firm.key] ?? defterTurleri[ORTAK] ?? null;
  const usesArchived = chosen.some(({ firm }) => firm.kayitliSirket?.arsiv);
  // The first reason that applies is the one shown, so the order is the order in which the user is
  // led through the form. Conditions that don't apply leave false, null or undefined, and the
  // `typeof` test skips them; a null `createReason` therefore doesn't block.
  const obstacle = [
    (job.active || progress) && 'İşlem sürüyor…',
    !chosen.length && 'Aktarılacak en az bir firma-yıl seçin.',
    needsCard && !yeniSirketAc && 'Kayıtlı olmayan firmalar için şirket kartı açılmasını onaylayın.',
    needsCard && createReason,
    !bookless.every(defterOf) && 'Yeni firmaların defter türünü seçin; yedekte yazmıyor.',
    usesArchived && !arsivdenCikar && 'Arşivdeki şirket kartının kullanılmasını onaylayın.',
  ].find((reason) => typeof reason === 'string');

  async function importChosen() {
    await start({
      token,
      secimler: chosen.map(({ firm, yil }) => ({ firmaKey: firm.key, yil, defterTuru: defterOf(firm) })),
      yeniSirketAc,
      arsivdenCikar,
    });
    // Needed because the listing has a key of its own and is never stale: without it the years
    // just imported wouldn't be marked as transferred. It isn't reached if `start` throws.
    await listing.refetch();
  }

  return (
    <Card
      title={fileName}
      description={`GMS.NET yedeği${yedekTarihi ? ` · ${formatDate(yedekTarihi.slice(0, 10))}` : ''}`}
    >
      <QueryErrorNotice
        error={listing.error}
        what="Yedeğin firmaları"
        onRetry={() => void listing.refetch()}
      />
      {listing.isPending && <Skeleton className="h-24" />}
      {uyarilar.length > 0 && (
        <Notice tone="warning" collapsible>
          {uyarilar.join(' ')}
        </Notice>
      )}
      <ul aria-label="Yedekteki firmalar" className="max-h-96 divide-y overflow-y-auto">
        {firmalar.map((firm) => (
          <ResultLine
            key={firm.key}
            title={[firm.unvan ?? firm.key, firm.kimlikNo].filter(Boolean).join(' · ')}
            {...registrationOf(firm)}
          >
            {firm.engel}
            {firm.yillar.map((year) => (
              <CheckField
                key={year.yil}
                className="text-ink"
                label={`${year.yil}${year.aktarildi ? ' (aktarıldı)' : ''}`}
                hint={contentOf(year)}
                disabled={Boolean(firm.engel || progress) || !year.okunabilir}
                checked={ticked[keyOf(firm, year)] ?? false}
                onChange={(checked) => setTicked({ ...ticked, [keyOf(firm, year)]: checked })}
              />
            ))}
          </ResultLine>
        ))}
      </ul>
      {needsCard && (
        <CheckField
          label="Kayıtlı olmayan firmalar için şirket kartı açılsın"
          checked={yeniSirketAc}
          onChange={setYeniSirketAc}
        />
      )}
      {bookless.length > 1 && (
        <DefterTuruAlani
          label={`Defter türü yedekte yazmayan ${bookless.length} yeni firmanın defteri`}
          value={defterTurleri[ORTAK]}
          onChange={(chosen) => setDefterTurleri({ ...defterTurleri, [ORTAK]: chosen })}
        />
      )}
      {bookless.map((firm) => (
        <DefterTuruAlani
          key={firm.key}
          label={`${firm.unvan ?? firm.key}: defter türü (yedekte yazmıyor)`}
          ortak={defterTurleri[ORTAK]}
          value={defterTurleri[firm.key]}
          onChange={(chosen) => setDefterTurleri({ ...defterTurleri, [firm.key]: chosen })}
        />
      ))}
      {usesArchived && (
        <CheckField
          label="Arşivdeki şirket kartı arşivden çıkarılıp kullanılsın"
          checked={arsivdenCikar}
          onChange={setArsivdenCikar}
        />
      )}
      {progress && (
        <ProgressLine
          value={progress.done / progress.total}
          label={`${progress.done} / ${progress.total} firma-yıl`}
        />
      )}
      <KaynakJobPanel jobId={job.jobId} active={job.active} title="GMS.NET yedeği okunuyor" />
      <div className="flex gap-2">
        <ActionButton
          permission="import"
          module="analiz"
          disabledReason={obstacle ?? null}
          onClick={importChosen}
        >
          Seçilenleri aktar
        </ActionButton>
        {progress && (
          <Button variant="outline" onClick={stop}>
            Bu yıldan sonra durdur
          </Button>
        )}
      </div>
      {summary && <Results summary={summary} />}
    </Card>
  );
}

/**
 * An obstacle is checked first, so a firm that can't be imported is shown as such even if it has a
 * company card. An archived card still has the success tone; only the wording differs.
 */
function registrationOf({ engel, kayitliSirket }: GmsFirmView) {
  if (engel) return { status: 'Aktarılamaz', tone: 'danger' } as const;
  if (!kayitliSirket) return { status: 'Kayıtlı değil', tone: 'muted' } as const;
  return {
    status: kayitliSirket.arsiv ? 'Şirket kartı arşivde' : 'Kayıtlı şirket',
    tone: 'success',
  } as const;
}

/** Only a transfer compares the vouchers themselves. */
const SAME_LINES = 'Satır sayısı aynı; fişler sonradan düzeltildiyse yeniden aktarın.';

function contentOf({ okunabilir, fisSayisi, satirSayisi, ilkTarih, sonTarih, aktarildi }: Year): string {
  // Returns before the counts and dates are formatted, so an unreadable year shows none of them.
  if (!okunabilir) return 'Yedekte bu yılın fişi bulunamadı.';
  const content = `${formatInteger(fisSayisi)} fiş, ${formatInteger(satirSayisi)} satır · ${formatDate(ilkTarih)} – ${formatDate(sonTarih)}`;
  // The added hint matters for a year transferred earlier: an equal line count doesn't prove that
  // the vouchers are unchanged.
  return aktarildi ? `${content} · ${SAME_LINES}` : content;
}

/**
 * Keyed by the `durum` of a result. Results spreads the entry straight into ResultLine, so a new
 * state needs its status and tone here.
 */
const OUTCOMES = {
  aktarildi: { status: 'Aktarıldı', tone: 'success' },
  degismedi: { status: 'Değişmedi', tone: 'muted' },
  hata: { status: 'Aktarılmadı', tone: 'danger' },
} as const;

/**
 * One line per firm-year, under the same kind of key as the ticks. The analysis has a message of
 * its own and can be marked as failed while the line itself says that the transfer succeeded.
 */
const Results = ({ summary }: { summary: GmsTransfer }) => (
  <ul aria-label="Aktarım sonuçları" className="divide-y border-t">
    {summary.sonuclar.map(({ firmaKey, yil, unvan, durum, mesaj, uyarilar, analiz }) => (
      <ResultLine key={`${firmaKey}/${yil}`} title={`${unvan} · ${yil}`} {...OUTCOMES[durum]}>
        <p>{mesaj}</p>
        {uyarilar.map(
          eachText((warning, key) => (
            <p key={key} className="text-warning">
              {warning}
            </p>
          )),
        )}
        {analiz && <p className={analiz.durum === 'basarisiz' ? 'text-danger' : undefined}>{analiz.mesaj}</p>}
      </ResultLine>
    ))}
  </ul>
);
