export { FollowUps as default } from '@/leads/followUps/FollowUps'
