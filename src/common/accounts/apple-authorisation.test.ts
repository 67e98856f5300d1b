/*
 * Runs mergeAppleAnswers over a table of answer pairs, to pin down which source wins and how
 * blank, empty and numeric texts are read.
 */
import { expect, test } from 'vitest'
import { mergeAppleAnswers } from './apple-authorisation.ts'

/**
 * A null second answer is what authoriseWithApple passes on when the userInfo question fails.
 */
const cases: [name: string, signedIn: unknown, about: unknown, expected: object][] = [
  [
    'the second answer’s own place goes before the first one’s wrapping',
    { authResult: { identityToken: 'a', user: 'u' } },
    { appleInfo: { identityToken: 'b' } },
    { identityToken: 'b', user: 'u' },
  ],
  [
    'blanks are an answer too: there is no token',
    { appleInfo: { identityToken: '  ' }, identityToken: 'late' },
    null,
    { identityToken: undefined },
  ],
  ['empty texts are none', { appleInfo: { state: '' }, state: 's' }, null, { state: 's' }],
  ['a number as text', { realUserStatus: '2' }, null, { realUserStatus: 2 }],
  ['a text that is no number', { realUserStatus: 'abc' }, null, { realUserStatus: undefined }],
]
// toMatchObject compares just the fields that a case names, so other fields may differ unnoticed.
for (const [name, signedIn, about, expected] of cases)
  test(name, () => expect(mergeAppleAnswers(signedIn, about)).toMatchObject(expected))
