import { createContext, useContext } from 'react';
import type { FirmFieldJudgement } from '#shared/sirket/companies/firm-info.ts';
import type { JobRunner } from '../../analiz/jobs/use-job-status.ts';
import { call } from '../../app/api/call.ts';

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

const SOURCE_JOBS: JobRunner = {
  status: (jobId) => call('kaynakIs.durum', { jobId }),
  cancel: (jobId) => call('kaynakIs.iptal', { jobId }),
};

/** The main process's jobs, unless a service around the screen has its own. */
export const useSourceJobs = (): JobRunner => useContext(SourceServiceContext)?.jobs ?? SOURCE_JOBS;
