import { INDICATOR_GROUPS, INDICATORS_ON_PAGE } from '../../../page/strategy/indicators';

/** `{indicators}`: the application's own indicators by their groups, as if the chapter's author had typed them. */
export function indicatorTable(): string[][] {
  const label = (name: string) => `{label ${name}}`;
  const rows = Object.entries(INDICATOR_GROUPS).map(([key, title]) => {
    const names = INDICATORS_ON_PAGE.filter(({ group }) => group === key).map(({ name }) => label(name));
    return [label(title), names.join(', ')];
  });
  return [['Group', 'Indicators'], ...rows];
}
