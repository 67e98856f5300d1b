import { type Family, of } from './family.ts'
import { SeriesLoad } from './series-load.ts'
import { type ClipId, Sprite, type SpriteSetup } from './sprite.ts'
import { isAcSupply, isBelowMains } from './supply.ts'

/** Works between two different potentials on its first two pins, and says so if its record has the words. */
class SimpleLoad extends Sprite {
  private readonly sound: ClipId | undefined

  constructor(setup: SpriteSetup, sound?: ClipId) {
    super(setup)
    this.sound = sound
  }

  override onCircuitSettled() {
    const works = this.isAcross(1, 2)
    if (this.setStateIfChanged(works ? 'on' : 'off') && works && this.sound) this.playAudio(this.sound)
  }
}

class Heater extends SeriesLoad {
  override onCircuitSettled() {
    this.setStateIfChanged(this.isFed ? 'on' : 'off')
  }
}

/** One coil opens it, the other one closes it, and without either it stays as it is. */
class DoubleValve extends Sprite {
  override onCircuitSettled() {
    const left = this.isAcross(4, 5, isAcSupply)
    const right = this.isAcross(1, 2, isAcSupply)
    if (left && right) this.say('conflict')
    else if (left) {
      if (this.setStateIfChanged('on')) this.playAudio('10')
      this.say('on')
    } else if (right) {
      this.setStateIfChanged('off')
      this.hideMsg()
    }
  }
}

class ElectronicBallast extends Sprite {
  override onCircuitSettled() {
    const works = this.isAcross(1, 2, isAcSupply) && !isBelowMains(this.pin(1), this.pin(2))
    this.switchTo(works ? 'on' : 'off')
  }
}

export const loads = {
  ReceptacleSprite: of(Sprite),
  Receptacle3Sprite: of(Sprite),
  Receptacle4Sprite: of(Sprite),
  Receptacle5Sprite: of(Sprite),
  SolenoidValveSprite: of(SimpleLoad, '10'),
  SolenoidWaterValveSprite: of(SimpleLoad),
  SolenoidValve2Sprite: of(DoubleValve),
  HeatingTubeSprite: of(Heater),
  ElectronicBallastSprite: of(ElectronicBallast),
} satisfies Family
