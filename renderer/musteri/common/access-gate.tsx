/*
 * Decides whether a customer screen may show its content and supplies the heading, loading and
 * refusal views around it. AccessGate asks the server and mounts its children on a positive
 * answer; CompanyGate adds the need for a chosen company. Without one, it explains how to choose
 * it.
 */
import { LockIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import { errorMessage } from '#kit/messages/error-text.ts';
import { EmptyState } from '#kit/page/empty-state.tsx';
import { PageHeader } from '#kit/page/page-header.tsx';
import { Skeleton } from '#kit/primitives/surface.tsx';
import { useApiQuery } from '../../app/api/hooks.ts';
import { useAppContext } from '../../app/context/app-context.ts';
import { ScopeNeeded } from '../../app/context/scope-needed.tsx';

/**
 * Gates mounted within a minute of the last answer can reuse it instead of treating it as stale.
 */
const ACCESS_FRESH_MS = 60_000;

/**
 * The eyebrow stands before the spread, so a caller may replace it.
 */
export const CustomerHeader = (props: Parameters<typeof PageHeader>[0]) => (
  <PageHeader eyebrow="Müşteri ve İstihbarat" {...props} />
);

/** A screen that has nothing to show yet but why. */
export function Hindered({ title, children }: { title: string; children: ReactNode }) {
  return (
    <div className="grid gap-5">
      <CustomerHeader title={title} ozet={false} />
      {children}
    </div>
  );
}

export const Loading = () => (
  <div aria-busy className="grid gap-4">
    <Skeleton className="h-24" />
    <Skeleton className="h-64" />
  </div>
);

/** Without a title it stands on a screen that has its own. */
export function AccessGate({ title, children }: { title?: string; children: ReactNode }) {
  const { data, error } = useApiQuery('musteri.access', {}, { staleTime: ACCESS_FRESH_MS });
  // The answer is tested before the error, so a granted access still on hand keeps the screen up
  // even if an error is reported beside it.
  if (data?.allowed) return children;
  const reason = error ? (
    <EmptyState icon={LockIcon} title="Erişim durumu okunamadı" description={errorMessage(error)} />
  ) : data ? (
    <EmptyState
      icon={LockIcon}
      title="Bu verilere erişim yetkiniz yok"
      description={data.reason ?? 'Müşteri ve İstihbarat verisine erişim kapalı.'}
    />
  ) : (
    <Loading />
  );
  return title ? <Hindered title={title}>{reason}</Hindered> : reason;
}

/** Guards a screen that works on one company. */
export function CompanyGate({ title, children }: { title: string; children(companyId: string): ReactNode }) {
  // children is called conditionally during this component's render, so it must return elements
  // and use no hooks of its own. The key remounts them when the company changes, so local state
  // from one company is not carried into the next.
  const { company } = useAppContext();
  return (
    <AccessGate title={title}>
      {company ? (
        <div key={company.id} className="grid min-w-0 gap-4">
          {children(company.id)}
        </div>
      ) : (
        <Hindered title={title}>
          <ScopeNeeded description="Bu ekran tek şirketle çalışır. Üst çubuktan şirketi seçin." />
        </Hindered>
      )}
    </AccessGate>
  );
}
