import type { UnsavedWork } from '../../bridge/records';
import type { Feature } from './feature';
import { publish } from './publish';

declare global {
  interface PageNames {
    /** What the host asks about before the page goes. */
    unsavedWork: () => UnsavedWork[];
  }
}

const finders: (() => UnsavedWork | false)[] = [];
const unsavedWork = () => finders.flatMap((find) => find() || []);

/** While `find` finds work that would be lost, a reload, a close and a quit ask first. */
export const askBeforeLeaving = (find: () => UnsavedWork | false): void => void finders.push(find);

export const leaving: Feature = {
  tag: 'leaving',
  load() {
    publish({ unsavedWork });
    addEventListener('beforeunload', (event) => {
      if (unsavedWork().length) event.preventDefault();
    });
  },
};
