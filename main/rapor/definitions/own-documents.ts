import type { InputOf, ProcedureContract } from '#shared/contracts/define.ts';
import type { ReportDocument } from '#shared/rapor/document.ts';
import {
  type OwnDocument,
  ownDocumentInput,
  type REPORT_PREVIEW_OWN_PROCEDURES,
} from '#shared/rapor/own-documents.ts';
import type { HandlerContext } from '../../router/context.ts';
import type { Router } from '../../router/router.ts';
import { reportNotFound } from './registry.ts';

type Build<Input> = (input: Input, ctx: HandlerContext) => ReportDocument | Promise<ReportDocument>;

const sources = new Map<
  OwnDocument,
  (router: Router, ...call: Parameters<Build<object>>) => ReturnType<Build<object>>
>();

/**
 * Lets the report window preview what `contract` saves. `build` gets that operation's checked input, for a user who
 * may call it; like a report's definition it holds on to nothing of one core.
 */
export function offerOwnDocument<
  Kaynak extends OwnDocument,
  Contract extends ProcedureContract<(typeof REPORT_PREVIEW_OWN_PROCEDURES)[Kaynak]>,
>(kaynak: Kaynak, contract: Contract, build: Build<InputOf<Contract>>): void {
  sources.set(kaynak, (router, girdi, ctx) =>
    build(router.admit(contract, ownDocumentInput(kaynak, girdi, 'pdf', false), ctx), ctx),
  );
}

export async function ownSource(
  router: Router,
  { kaynak, girdi }: { kaynak: OwnDocument; girdi: object },
  ctx: HandlerContext,
): Promise<ReportDocument> {
  const source = sources.get(kaynak);
  if (!source) throw reportNotFound();
  return source(router, girdi, ctx);
}
