// The head that both screens of the R&D staff share.
import type { ReactNode } from 'react';
import { SelectField } from '#kit/fields/controlled-fields.tsx';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { ARGE_REPORT_CODE } from '#shared/tesvik/personel/records.ts';
import { ArrowLink } from '../../app/links/arrow-link.tsx';
import { ARGE_ROUTES } from '../arge/routes.ts';
import { useTesvikScope } from '../kit/scope.ts';
import { periodOptions } from './texts.ts';

interface Props {
  title: string;
  description: string;
  month: string;
  /**
   * Leaving this out removes the month picker, but month is still required, because the report
   * parameters need it.
   */
  onMonth?(month: string): void;
  actions?: ReactNode;
}

/**
 * Combines the page head with the general note of the staff report. The screen's own actions stand
 * before the report button, which is given the scope's reason for having no company. ArgeLinks
 * goes beside it on a screen: it lists the R&D routes without the one whose path equals current,
 * so current has to be the exact route path.
 */
export function ArgeStaffHeader({ title, description, month, onMonth, actions }: Props) {
  const { companyId, companyReason } = useTesvikScope();
  // The report button and the note get the same object, so both speak of the same company and
  // month. A missing company becomes null here, while the note's enabled flag tests the original
  // for undefined.
  const params = { sirket: companyId ?? null, ay: month };
  return (
    <>
      <PageHeader
        title={title}
        description={description}
        choice={
          onMonth && (
            <SelectField
              className="w-44"
              label="Ay"
              value={month}
              onChange={onMonth}
              options={periodOptions()}
            />
          )
        }
        actions={
          <>
            {actions}
            <RaporAlDugmesi code={ARGE_REPORT_CODE} params={params} disabledReason={companyReason} />
          </>
        }
      />
      <GenelDegerlendirmeNotu code={ARGE_REPORT_CODE} params={params} enabled={companyId !== undefined} />
    </>
  );
}

/** The other screens of R&D. */
export const ArgeLinks = ({ current }: { current: string }) => (
  <nav aria-label="Ar-Ge ekranları" className="flex flex-wrap gap-x-4 gap-y-1 text-sm">
    {ARGE_ROUTES.filter(({ path }) => path !== current).map(({ path, title }) => (
      <ArrowLink key={path} link={{ path }}>
        {title}
      </ArrowLink>
    ))}
  </nav>
);
