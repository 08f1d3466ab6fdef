import { JobPanel } from '../../analiz/jobs/job-panel.tsx';
import { useSourceJobs } from './source-service.ts';

interface Props {
  jobId: string | null;
  active: boolean;
  title: string;
}

/** How far the reading of a data source is, with the way to stop it. */
export const KaynakJobPanel = (props: Props) => <JobPanel {...props} runner={useSourceJobs()} />;
