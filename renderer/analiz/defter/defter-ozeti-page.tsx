/*
 * Chooses between showing a book and explaining why there is none. Company, period and book type
 * come from the app context; when they fit, BookPage takes over the whole page. Otherwise the page
 * keeps a titled header, adds the income and expense card if a period is chosen, and ends with
 * WhyNoBook, which reads the same context again to name the obstacle.
 */
import { useLocation, useNavigate } from '@tanstack/react-router';
import { CalendarIcon, ScaleIcon } from 'lucide-react';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { ISLETME_OZETI, SERBEST_MESLEK_OZETI } from '#shared/analiz/defter/book-type-defs.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { useBookType } from '../../app/context/book-type.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';
import { BookPage } from './book-page.tsx';
import { GelirGiderOzetiKarti } from './gelir-gider/gelir-gider-ozeti-karti.tsx';

/** The summary of the selected company's single-entry book: a business book's or that of a self-employed person. */
export function DefterOzetiPage() {
  const { company, period } = useAppContext();
  const bookType = useBookType();
  const { pathname } = useLocation();
  // The key remounts BookPage for another period, so that its component state doesn't carry over.
  if (company && period && bookType !== 'bilanco')
    return <BookPage key={period.id} company={company} period={period} />;
  // The title follows the route, since there may be no company to take a book type from; a path
  // other than the freelance one gets the business title.
  const { summaryTitle } =
    pathname === SERBEST_MESLEK_OZETI.summaryRoute ? SERBEST_MESLEK_OZETI : ISLETME_OZETI;
  return (
    <div className="grid gap-6">
      <PageHeader
        title={summaryTitle}
        description="Bilanço esasına göre defter tutmayan mükelleflerin gelir, gider ve kazanç özeti."
        ozet={false}
      />
      {period && <GelirGiderOzetiKarti period={period} automatic={false} />}
      <WhyNoBook />
    </div>
  );
}

/**
 * The order of the checks matters: first the company, then its kind of book. A missing period is
 * what remains, because the page renders this only after its own test has failed.
 */
function WhyNoBook() {
  const { company } = useAppContext();
  const bookType = useBookType();
  const navigate = useNavigate();
  if (!company)
    return <ScopeNeeded description="Hesap özeti tek şirket için gösterilir. Üst çubuktan şirketi seçin." />;
  if (bookType === 'bilanco')
    return (
      <EmptyState
        icon={ScaleIcon}
        title="Bu şirket bilanço esasına göre defter tutar"
        description="Hesap özeti yerine mizandan hazırlanan mali tablolar kullanılır."
        action={
          <Button onClick={() => void navigate({ to: '/analiz/mali-tablolar' })}>Mali tabloları aç</Button>
        }
      />
    );
  return (
    <ScopeNeeded
      icon={CalendarIcon}
      title="Bir mali dönem seçin"
      description="Özet bir mali dönem için hazırlanır. Üst çubuktan dönemi seçin."
    />
  );
}
