import { provinces, states } from '@/components/layout/form/states'

const places = (names: Record<string, string>, country: string) =>
  Object.entries(names).map(([id, name]) => ({ id, name, country }))

/**
 * The choices in the account forms, such as the security questions. The server gets the text of the chosen question.
 */
export const RegistrationConstants = {
  STATES: [...places(states, 'United States'), ...places(provinces, 'Canada')],
  QUESTIONS: [
    "What is your pet's name?",
    'What was the name of your first school?',
    'Who was your childhood hero?',
    'What is your favorite past-time?',
    "What is your father's middle name?",
    'What was your high school mascot?',
    'What make was your first car or bike?',
  ],
} as const
