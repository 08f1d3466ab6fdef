import type { Router } from '../router/router.ts';
import { registerTaskService } from './tasks/service.ts';

export function registerNakitService(router: Router): void {
  registerTaskService(router);
}
