// What the main page needs for the plans.

import { isCompletedCourse } from '../../accounts/progress/completion';
import type { Course } from '../../catalogue/course';
import { go } from '../../core/routing/router';
import { state } from '../../core/state';
import { storedPlan } from '../../plans/stored_plan';
import {
  currentActionPlanScope,
  currentNextEpisode,
  openPlanCourse,
  planOverviewRule,
  planOwner,
  planSeesSameCourses,
} from '../../plans/current_plan';
import { mountActionPlan } from '../../plans/plan_screen';
import type { Mount, Wiring } from './wiring';

/**
 * Mounts the plan screen and keeps a record of what it was drawn from, so that a later redraw can
 * leave it alone. The record holds the root, a JSON text of the plan's scope and stored plan, and
 * the course list. `planScreenStays` compares it with the present state, and disposing the screen
 * clears it.
 */
let mounted: { root: HTMLElement; shows: string; courses?: readonly Course[] } | undefined;

/**
 * Without a start assessment, the page also shows the plan of the listening placement, which may come late from the
 * server.
 */
const whatItShows = (): string =>
  JSON.stringify([currentActionPlanScope(), !state.v3Profile?.latestResult && storedPlan()]);

/**
 * Undefined means that there is no placement result; an empty list means a result whose plan names
 * no course. Rows without a course id vanish, because `flatMap` flattens the `[]` put in their
 * place.
 */
const placedCourseIds = (): string[] | undefined => {
  const { placementResult, personalPlan } = storedPlan();
  return placementResult ? (personalPlan?.courseAssignments.flatMap((row) => row?.courseId ?? []) ?? []) : undefined;
};

const mountPlanScreen: Mount = ({ routeSurface }) => {
  const root = routeSurface.querySelector<HTMLElement>('[data-action-plan]');
  if (!root) return undefined;
  const { v3Profile, v3Catalog } = state;
  const dispose = mountActionPlan(root, {
    ...planOwner(),
    profile: v3Profile?.profile,
    result: v3Profile?.latestResult,
    completedAssessment: v3Profile?.latestCompletedAssessment,
    courses: v3Catalog,
    isComplete: isCompletedCourse,
    placedCourseIds: v3Profile?.latestResult ? [] : placedCourseIds(),
    nextEpisode: currentNextEpisode,
    onOpenCourse: openPlanCourse,
    onRoute: go,
  });
  // Recorded after the mount, with the same `v3Catalog` that the screen was given, so that the
  // later comparison is with the courses actually drawn.
  mounted = { root, shows: whatItShows(), courses: v3Catalog };
  return () => {
    mounted = undefined;
    dispose();
  };
};

/** Timers and synchronisations cause many redraws, which must not interrupt the learner while typing a note. */
export const planScreenStays = (): boolean => {
  const { view, authed, catalogLoaded, startupError, v3Profile, v3Catalog } = state;
  const isShown = view === 'my-plan' && authed && catalogLoaded && !startupError && v3Profile?.complete;
  // A record alone is not enough: once the root has been taken out of the document, the screen has
  // to be mounted again.
  if (!isShown || !mounted?.root.isConnected) return false;
  return mounted.shows === whatItShows() && planSeesSameCourses(mounted.courses, v3Catalog);
};

export const plansWiring = {
  widgets: { 'my-plan': mountPlanScreen },
  clickRules: [planOverviewRule],
} satisfies Wiring;
