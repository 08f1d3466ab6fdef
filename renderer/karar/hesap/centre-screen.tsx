/*
 * Draws the start page of the calculators: grouped cards that each open a calculator, and under
 * them the latest saved calculations. The cards come from fixed groups of kinds, whose labels,
 * routes and descriptions are looked up by kind. The saved ones come from a query for the company
 * in scope, and opening one hands the whole record to openCalculation. The page keeps no state of
 * its own.
 */
import { BookOpen, Calculator, History } from 'lucide-react';
import { QueryErrorNotice } from '#kit/messages/query-error-notice.tsx';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { useApiQuery } from '#renderer/app/api/hooks.ts';
import type { Calculation } from '#shared/contracts/karar/hesap.ts';
import {
  HESAP_GECMIS_ROUTE,
  HESAP_KIND_LABELS,
  HESAP_KIND_ROUTES,
  type HesapKind,
  MUHENDISLIK_ROUTE,
} from '#shared/karar/hesap/kinds.ts';
import { CardSection } from '../form/fields.tsx';
import { useKararScope } from '../form/scope.ts';
import { HESAP_TOOLS } from './araclar/tools.ts';
import { SavedTitle } from './kayitlar/history-screen.tsx';
import { INDEPENDENT, openCalculation } from './kayitlar/saved.ts';
import { SaleFinancingLink } from './paneller/notices.tsx';

const RECENT_COUNT = 5;

/**
 * The order here is the order on the page, for sections and cards alike. The type checks that each
 * entry is a kind but not that every kind is listed, so a new kind gets its card only once it is
 * added to a group.
 */
const GROUPS: Readonly<Record<string, readonly HesapKind[]>> = {
  'Faiz ve değer': ['basit_faiz', 'bilesik_faiz', 'efektif_faiz', 'deger', 'yasal_oran'],
  'Kredi ve vade': ['kredi', 'kredi_karsilastirma', 'taksit', 'iskonto'],
  'Kârlılık, getiri ve kur': ['basabas', 'reel_getiri', 'varlik_getiri', 'kur'],
  'Mühendislik ekonomisi': ['ee_esdegerlik', 'ee_seriler', 'ee_degerleme', 'ee_yenileme'],
};

/**
 * The description comes from the tool's configuration and the name from the shared labels, so
 * neither is written here a second time.
 */
const ToolCard = ({ kind, onOpen }: { kind: HesapKind; onOpen(): void }) => (
  <button
    type="button"
    data-hesap-arac={kind}
    onClick={onOpen}
    className="grid content-start gap-1 rounded-lg border bg-surface p-3 text-left shadow-raised hover:bg-hover"
  >
    <span className="flex items-center gap-2 font-medium">
      <Calculator className="size-4 text-accent" />
      {HESAP_KIND_LABELS[kind]}
    </span>
    <span className="text-muted text-xs">{HESAP_TOOLS[kind].description}</span>
  </button>
);

function RecentList({ items, onOpen }: { items: readonly Calculation[]; onOpen(item: Calculation): void }) {
  // The page draws this list only once data has arrived, so an empty array means that nothing is
  // saved, not that loading goes on.
  if (!items.length)
    return (
      <EmptyState
        compact
        icon={History}
        title="Henüz kayıtlı hesap yok"
        description="Bir hesaplayıcıda hesap yapıp Kaydet düğmesine bastığınızda burada listelenir."
      />
    );
  return (
    <ul className="grid gap-3">
      {items.map((item) => (
        <li key={item.id} className="flex items-center justify-between gap-3">
          <div className="min-w-0">
            <SavedTitle {...item} />
            <p className="text-muted text-xs">
              {HESAP_KIND_LABELS[item.kind]} · {item.companyName ?? INDEPENDENT} · {item.summary}
            </p>
          </div>
          <Button size="sm" variant="outline" onClick={() => onOpen(item)}>
            Aç
          </Button>
        </li>
      ))}
    </ul>
  );
}

export function HesapMerkezPage() {
  const { companyId } = useKararScope();
  // The company is part of the query's input, so another scope asks for another list; the limit
  // keeps it to five records.
  const recent = useApiQuery('hesap.liste', { companyId, limit: RECENT_COUNT });
  // The error and the data are tested apart: a notice can stand above records that are still held,
  // and while neither is there the section shows only its title and button.
  return (
    <div className="grid min-w-0 gap-4">
      <PageHeader
        title="Finans Hesaplayıcıları"
        description="Bir hesaplayıcı seçin; her sonuç adımlarıyla gösterilir, kaydedilir ve PDF olarak alınır."
        ozet={false}
        actions={
          <>
            <SaleFinancingLink />
            <Button variant="outline" onClick={() => openScreen(MUHENDISLIK_ROUTE)}>
              <BookOpen /> Yöntem kataloğu
            </Button>
          </>
        }
      />
      {Object.entries(GROUPS).map(([title, kinds]) => (
        <section key={title} className="grid gap-2">
          <h2 className="font-semibold">{title}</h2>
          <div className="grid grid-cols-[repeat(auto-fill,minmax(15rem,1fr))] gap-3">
            {kinds.map((kind) => (
              <ToolCard key={kind} kind={kind} onOpen={() => openScreen(HESAP_KIND_ROUTES[kind])} />
            ))}
          </div>
        </section>
      ))}
      <CardSection
        title="Son kaydedilen hesaplar"
        actions={
          <Button size="sm" variant="outline" onClick={() => openScreen(HESAP_GECMIS_ROUTE)}>
            <History /> Hesaplama Geçmişi
          </Button>
        }
      >
        {recent.error && (
          <QueryErrorNotice error={recent.error} what="Kayıtlı hesaplar" onRetry={recent.refetch} />
        )}
        {recent.data && <RecentList items={recent.data} onOpen={openCalculation} />}
      </CardSection>
    </div>
  );
}
