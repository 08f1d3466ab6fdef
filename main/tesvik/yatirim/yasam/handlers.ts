/*
 * Ties each contract of the certificate lifecycle to the function that answers it, so a call
 * through the router reaches the views, the records, the supports or the assessments. Nothing is
 * computed here: the functions are handed over uncalled, and the rules about open certificates,
 * owners and duplicates are kept in them. Machines, employment checks and supports are bound to a
 * save, which also corrects an existing record. Events and links are bound to an add, and
 * afterwards only their status changes.
 */
import * as records from '#shared/contracts/tesvik/yatirim/yasam-records.ts';
import {
  yasamAssessmentPreview,
  yasamDetail,
  yasamOverview,
  yasamReference,
} from '#shared/contracts/tesvik/yatirim/yasam-views.ts';
import type { Router } from '../../../router/router.ts';
import { listAssessments, previewPlan, saveAssessment, setAssessmentStatus } from './assessments.ts';
import {
  addEvent,
  saveEmployment,
  saveMachine,
  setEmploymentStatus,
  setEventStatus,
  setMachineStatus,
} from './records.ts';
import { addLink, saveSupport, setLinkStatus, setSupportStatus } from './supports.ts';
import { detail, overview, referenceOf } from './views.ts';

export function registerLifecycleHandlers(router: Router): void {
  router.handle(yasamOverview, overview);
  router.handle(yasamDetail, detail);
  router.handle(yasamReference, referenceOf);
  router.handle(records.yasamEventAdd, addEvent);
  router.handle(records.yasamEventStatus, setEventStatus);
  router.handle(records.yasamMachineSave, saveMachine);
  router.handle(records.yasamMachineStatus, setMachineStatus);
  router.handle(records.yasamEmploymentSave, saveEmployment);
  router.handle(records.yasamEmploymentStatus, setEmploymentStatus);
  router.handle(records.yasamSupportSave, saveSupport);
  router.handle(records.yasamSupportStatus, setSupportStatus);
  router.handle(records.yasamLinkAdd, addLink);
  router.handle(records.yasamLinkStatus, setLinkStatus);
  router.handle(records.yasamAssessments, listAssessments);
  router.handle(records.yasamAssessmentSave, saveAssessment);
  router.handle(records.yasamAssessmentStatus, setAssessmentStatus);
  router.handle(yasamAssessmentPreview, previewPlan);
}
