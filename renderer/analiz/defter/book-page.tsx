/*
 * Shows the ledger summary of one company and period under four tabs. The chosen tab and span live
 * in the URL filters, so a link can open the page at a given place, as the hash `?sekme=iceaktar`
 * does. One `defter.ozet` query feeds the header, the summary tab and the manual entry tab;
 * choosing a span in either tab changes the filter and with it the query. A finished import leads
 * to the entries tab.
 */
import { useState } from 'react';
import { eskiOzetKaynagi } from '#kit/ozet/eski-ozet.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { TabBar } from '#kit/page/tab-bar.tsx';
import { BOOK_TYPE_DEFS, ISLETME_OZETI } from '#shared/analiz/defter/book-type-defs.ts';
import { BOOK_SPANS } from '#shared/analiz/defter/spans.ts';
import type { Company } from '#shared/contracts/sirket/companies.ts';
import type { FiscalPeriod } from '#shared/contracts/sirket/periods.ts';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useBookType } from '../../app/context/book-type.ts';
import { useUrlFilters } from '../../app/context/url-filters.ts';
import { bookHeadline } from './book-headline.ts';
import { KayitlarPaneli } from './entries/kayitlar-paneli.tsx';
import { GelirGiderOzetiKarti } from './gelir-gider/gelir-gider-ozeti-karti.tsx';
import { DbsIceAktarma } from './import/dbs-ice-aktarma.tsx';
import { OzetGirisi } from './period/ozet-girisi.tsx';
import { OzetSekmesi } from './summary/ozet-sekmesi.tsx';

const TABS = [
  { value: 'ozet', label: 'Özet' },
  { value: 'kayitlar', label: 'Kayıtlar' },
  { value: 'ozet-girisi', label: 'Dönem özeti girişi' },
  { value: 'iceaktar', label: 'İçe aktar' },
] as const;

interface Props {
  company: Company;
  period: FiscalPeriod;
}

export function BookPage({ company, period }: Props) {
  // The book type from the context goes first; the company's own type fills in when there is none.
  const bookType = useBookType() ?? company.bookType;
  const [filters, setFilters] = useUrlFilters();
  // A missing or unknown `sekme` falls back to the first tab, the summary.
  const { value: tab } = TABS.find(({ value }) => value === filters.sekme) ?? TABS[0];
  // A span that isn't in the list becomes undefined, so free text from the URL never reaches the
  // query.
  const requested = BOOK_SPANS.find((span) => span === filters.aralik);
  const place = { companyId: company.id, periodId: period.id };
  const view = useApiQuery('defter.ozet', { ...place, span: requested });
  const { summaryTitle = ISLETME_OZETI.summaryTitle } = BOOK_TYPE_DEFS[bookType];
  // The summary is stored as no value, because a missing `sekme` already means that tab. Spreading
  // the filters keeps the chosen span while tabs change.
  const openTab = (sekme: string) => setFilters({ ...filters, sekme: sekme === 'ozet' ? undefined : sekme });
  const chooseSpan = (aralik: string) => setFilters({ ...filters, aralik });
  const freelance = bookType === 'serbest_meslek';
  /** What a list asks sends its user to other tabs: it waits for him as he left it. */
  const [importing, setImporting] = useState(false);
  // Setting state while rendering makes React render again at once; the `!importing` check ends
  // that after one round. Nothing sets it back to false, so the import panel mounts on the first
  // visit to its tab and afterwards is only hidden, which keeps its state until the page itself
  // goes.
  if (tab === 'iceaktar' && !importing) setImporting(true);
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title={summaryTitle}
        description="Gelir, gider, kazanç ve vergiler; defter kayıtlarından veya elle girilen dönem özetinden."
        ozet={view.data ? eskiOzetKaynagi(bookHeadline(view.data), 'defter') : { yukleniyor: true }}
      />
      <GelirGiderOzetiKarti period={period} automatic />
      <TabBar tabs={TABS} value={tab} onChange={openTab}>
        {tab === 'ozet' && <OzetSekmesi view={view} onSpanChange={chooseSpan} onOpenTab={openTab} />}
        {tab === 'kayitlar' && (
          <KayitlarPaneli
            period={period}
            defaultKind={freelance ? 'gelir' : 'emtia_satis'}
            freelance={freelance}
          />
        )}
        {importing && (
          <div hidden={tab !== 'iceaktar'}>
            <DbsIceAktarma {...place} onImported={() => openTab('kayitlar')} />
          </div>
        )}
        {tab === 'ozet-girisi' && <OzetGirisi view={view} onSpanChange={chooseSpan} />}
      </TabBar>
    </div>
  );
}
