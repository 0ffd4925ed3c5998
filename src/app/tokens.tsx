export { Tokens as default } from '@/leads/money/Tokens'
