import { ROLE_DEFAULT_PERMISSIONS, type Role } from '#shared/access/roles.ts';
import type { SessionUser } from '#shared/access/session-user.ts';
import type { OperationInput, OperationName, OperationOutput } from '#shared/contracts/registry.ts';
import { ZvError } from '#shared/errors/zv-error.ts';
import { registerCompanyService } from '../companies/service.ts';
import { openDatabase } from '../db/connection.ts';
import { initialStepSql } from '../db/schema/initial-step.ts';
import { Router } from '../router/router.ts';

export interface TestUser {
  call<Name extends OperationName>(name: Name, input: OperationInput<Name>): Promise<OperationOutput<Name>>;
}

/** The real router, services and schema over a database in memory. */
export async function testCore() {
  const database = openDatabase();
  database.sqlite.exec(initialStepSql());
  let user: SessionUser | null = null;
  const silent = () => {};
  const router = new Router({
    database,
    sessions: { current: () => user },
    logger: { dir: '', info: silent, warn: silent, error: silent },
  });
  registerCompanyService(router);

  async function signedIn(role: Role): Promise<TestUser> {
    const signed: SessionUser = {
      id: role,
      username: role,
      displayName: role,
      role,
      permissions: [...ROLE_DEFAULT_PERMISSIONS[role]],
      allCompanies: role === 'sahip',
      companyIds: [],
      modules: [],
      mustChangePassword: false,
      previousLoginAt: null,
    };
    return {
      async call(name, input) {
        user = signed;
        const result = await router.dispatch(name, input);
        if (!result.ok) throw ZvError.fromShape(result.error);
        return result.data as never;
      },
    };
  }
  return { database, router, signedIn };
}
