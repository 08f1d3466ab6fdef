import { useState } from 'react';
import { useAppContext } from '../../app/context/app-context.ts';

/** Which company a list of companies has open: the top bar's, until a row is opened, and again once another one is chosen there. */
export function useOpenCompany() {
  const { companyId } = useAppContext();
  const [opened, setOpened] = useState({ id: companyId, under: companyId });
  return [
    opened.under === companyId ? opened.id : companyId,
    (id: string) => setOpened({ id, under: companyId }),
  ] as const;
}
