import type { FeedbackStatus, FeedbackType } from '@/domain'
import type { FeedbackComment } from '@/firm/feedback/queries'
import { hoursAgo } from '../clock'

/** A user's wish or complaint about the app. Others can vote for it and comment on it. */
export interface FeedbackEntry {
  id: string
  /** Null when it was sent without an account. */
  userId: string | null
  type: FeedbackType
  status: FeedbackStatus
  title: string
  description: string
  /** The ids of users who have voted. */
  voters: string[]
  /** Further votes, for which the sample data has no users. */
  otherVotes: number
  /** The answer of the platform's team. */
  adminReply: string | null
  comments: FeedbackComment[]
  createdAt: string
}

type Row = Omit<FeedbackEntry, 'id' | 'userId' | 'voters' | 'adminReply' | 'comments' | 'createdAt'> &
  Partial<FeedbackEntry> & { ageInHours: number }

const rows = (): Row[] => [
  {
    type: 'FEATURE',
    status: 'PLANNED',
    title: 'Map पर metro stations दिखें',
    description:
      'Client सबसे पहले यही पूछते हैं कि metro कितनी दूर है। Map पर station और पैदल का समय दिखे तो हर call में दो मिनट बचेंगे।',
    otherVotes: 128,
    voters: ['u-rohan'],
    ageInHours: 24 * 40,
    userId: 'u-priya',
    adminReply: 'Design तैयार है। Rapid Metro और Yellow Line से शुरू करेंगे।',
    comments: [
      {
        id: 'comment-1',
        authorName: 'Harpreet Gill',
        isAdmin: false,
        createdAt: hoursAgo(700),
        body: 'Rapid Metro भी please, सिर्फ़ DMRC नहीं।',
      },
      {
        id: 'comment-2',
        authorName: 'Quorvane team',
        isAdmin: true,
        createdAt: hoursAgo(120),
        body: 'Noted, both lines are in the first version.',
      },
    ],
  },
  {
    type: 'IMPROVEMENT',
    status: 'IN_PROGRESS',
    title:
      'Let me reorder the photos of a listing after it has gone live, without uploading all of them again',
    description: 'The best photo is often the one taken last. Today it means starting over.',
    otherVotes: 86,
    ageInHours: 24 * 21,
  },
  {
    type: 'BUG',
    status: 'DONE',
    title: 'Follow-up reminder came an hour late',
    description: 'My phone was in battery saver. The reminder for 4 pm came at 5.',
    otherVotes: 41,
    ageInHours: 24 * 60,
    userId: 'u-rohan',
    adminReply: 'Fixed: reminders are exact now, also in battery saver.',
  },
  {
    type: 'FEATURE',
    status: 'UNDER_REVIEW',
    title: 'Voice notes on a lead',
    description: 'Typing between two visits is hard. Let me record what the client said.',
    otherVotes: 57,
    ageInHours: 50,
  },
  {
    type: 'FEATURE',
    status: 'PLANNED',
    title: 'Rent agreement in Punjabi',
    description: 'Many owners in the older sectors would rather read it in Punjabi.',
    otherVotes: 19,
    ageInHours: 24 * 9,
  },
  {
    type: 'GENERAL',
    status: 'OPEN',
    title: 'Dark mode अच्छा लगा',
    description: 'रात को site visit के बाद notes लिखना अब आसान है।',
    otherVotes: 7,
    ageInHours: 5,
  },
  {
    type: 'COMPLAINT',
    status: 'DECLINED',
    title: 'Show owner phone numbers to everybody',
    description: 'It would be faster to call owners directly from the listing.',
    otherVotes: 3,
    ageInHours: 24 * 30,
    adminReply: 'Owners trust us with their numbers, so these stay with the broker they chose.',
  },
]

export const seedFeedback = () => ({
  feedback: rows().map(
    ({ ageInHours, ...row }, index): FeedbackEntry => ({
      id: `F${index + 1}`,
      userId: null,
      voters: [],
      adminReply: null,
      comments: [],
      createdAt: hoursAgo(ageInHours),
      ...row,
    }),
  ),
})
