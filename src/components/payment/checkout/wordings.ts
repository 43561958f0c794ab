import type { OrderKind } from '@/components/payment/types'

interface Wording {
  /** Text of the button that pays, below the card form. */
  button: string
  /** Shown while an order that costs nothing is being saved. */
  saving: string
  /** The error text if the game refuses an order without a reason. */
  refused: string
  /** Confirms the order to a member who has left its screen meanwhile. */
  done: string
  /** The error text if the game's calendar doesn't allow this order any more. */
  closed: string
}

export const wordings: Record<OrderKind, Wording> = {
  trades: {
    button: 'Purchase Trades',
    saving: 'Preparing…',
    refused: 'Trades not accepted',
    done: 'Saved.',
    closed: 'Trading is closed.',
  },
  packs: {
    button: 'Purchase Trades',
    saving: 'Purchasing…',
    refused: 'Purchase not accepted',
    done: 'Trades added.',
    closed: 'Trades cannot be purchased at this time.',
  },
  upgrade: {
    button: 'Upgrade Team',
    saving: 'Upgrading…',
    refused: 'Upgrade not accepted',
    done: 'Team upgraded.',
    closed: 'Team upgrades are not available at this time.',
  },
  team: {
    button: 'Register Team',
    saving: 'Preparing…',
    refused: 'Registration not accepted',
    done: 'Team added.',
    closed: 'Registration is closed.',
  },
}
