import { BookmarkIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { Disclaimer } from '#kit/page/disclaimer.tsx';
import { openScreen } from '#kit/page/open-screen.ts';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Button } from '#kit/primitives/button.tsx';
import { BORDRO_DISCLAIMER } from '#shared/bordro/kinds.ts';
import { companyLabel } from '#shared/sirket/companies/company-label.ts';
import { useAppContext } from '../../../app/context/app-context.ts';

export const openLedger = (search: Record<string, string>) => openScreen('/uyum/yasal-parametreler', search);

/** Whom a calculation is for: the top bar's company, or none. */
export function usePayrollScope(): { companyId: string | null; label: string } {
  const { company } = useAppContext();
  return company
    ? { companyId: company.id, label: companyLabel(company) }
    : { companyId: null, label: 'Şirketten bağımsız' };
}

interface Props {
  title: string;
  description: string;
  children: ReactNode;
}

export function BordroPage({ title, description, children }: Props) {
  return (
    <div className="@container grid min-w-0 grid-cols-1 gap-4">
      <PageHeader
        {...{ title, description }}
        ozet={false}
        actions={
          <Button variant="outline" onClick={() => openLedger({ kategori: 'bordro_sgk' })}>
            <BookmarkIcon />
            Parametreler
          </Button>
        }
      />
      <Disclaimer text={BORDRO_DISCLAIMER} />
      {children}
    </div>
  );
}
