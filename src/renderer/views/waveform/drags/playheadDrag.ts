import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import type { Drag } from '../../controls/pointerDrag'
import type { WaveformView } from '../WaveformView'
import { EdgeScroller } from './EdgeScroller'

/** On the ruler the playhead follows the pointer, and the selection stays. */
export function pressRuler(view: WaveformView): Drag {
  const scroller = new EdgeScroller(view, time => sendLocalCommand('seek', time))
  return {
    move: ({ x }) => scroller.moveTo(x),
    end(place) {
      scroller.stop()
      if (place) sendLocalCommand('seek', view.calculator.getBoundedTimeFromRelativeX(place.x))
    },
  }
}
