import type { Router } from '../router/router.ts';
import { registerTrialTools } from './deneme/service.ts';

export function registerKararService(router: Router): void {
  registerTrialTools(router);
}
