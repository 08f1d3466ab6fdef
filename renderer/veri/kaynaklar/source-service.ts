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

const SOURCE_JOBS: JobRunner = {
  status: (jobId) => call('kaynakIs.durum', { jobId }),
  cancel: (jobId) => call('kaynakIs.iptal', { jobId }),
};

/** The main process, unless a screen is given a service of its own. */
export const SourceServiceContext = createContext<SourceService>({
  jobs: SOURCE_JOBS,
  readFirmInfo: (input) => call('kaynak.firmaBilgisi', input),
});

export const useSourceService = (): SourceService => useContext(SourceServiceContext);
export const useSourceJobs = (): JobRunner => useSourceService().jobs;
