import type { ReactNode } from 'react';
import { GenelDegerlendirmeNotu } from '#kit/ozet/genel-degerlendirme-notu.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { RaporAlDugmesi } from '#kit/report/rapor-al-dugmesi.tsx';
import { useTesvikScope } from './scope.ts';

interface Props {
  title: string;
  description: string;
  /** The company's report, which the screen offers and whose evaluation it shows. */
  code: string;
  /** What the report is asked for beside the company. */
  params?: Readonly<Record<string, string>>;
  /** What its evaluation is asked for beyond that. */
  evaluated?: Readonly<Record<string, string>>;
  choice?: ReactNode;
  actions?: ReactNode;
}

/** The head of a screen with the report of one company. */
export function CompanyHeader({ title, description, code, params, evaluated, choice, actions }: Props) {
  const { companyId, companyReason } = useTesvikScope();
  const asked = { sirket: companyId ?? null, ...params };
  return (
    <>
      <PageHeader
        title={title}
        description={description}
        choice={choice}
        actions={
          <>
            {actions}
            <RaporAlDugmesi code={code} params={asked} disabledReason={companyReason} />
          </>
        }
      />
      <GenelDegerlendirmeNotu
        code={code}
        params={{ ...asked, ...evaluated }}
        enabled={companyId !== undefined}
      />
    </>
  );
}
