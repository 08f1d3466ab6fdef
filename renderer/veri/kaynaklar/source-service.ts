import { createContext, useContext } from 'react';
import type { FirmFieldJudgement } from '#shared/companies/firm-info.ts';
import type { JobRunner } from '../../analiz/jobs/use-job-status.ts';

export interface FirmInfoAnswer {
  previewId: string;
  fields: readonly FirmFieldJudgement[];
}

/** What the screens of the data sources ask of whoever reads the accounting programs. */
export interface SourceService {
  jobs: JobRunner;
  readFirmInfo(input: { companyId: string; sourceId: string; jobId: string }): Promise<FirmInfoAnswer>;
}

export const SourceServiceContext = createContext<SourceService | null>(null);

export function useSourceService(): SourceService {
  const service = useContext(SourceServiceContext);
  if (!service) throw new Error('No SourceServiceContext around this screen');
  return service;
}
