import type { CameraDevice } from '../../shell/camera/camera.js'

export type Facing = 'environment' | 'user'

const LABELS: Readonly<Record<Facing, RegExp>> = {
  environment: /back|rear|belakang|environment/i,
  user: /front|depan|user|face|selfie/i,
}

/** The middle of the picture, in the shape of a barcode. */
export function scanBox(viewWidth: number, viewHeight: number): { width: number; height: number } {
  const width = Math.floor(0.85 * Math.min(viewWidth, viewHeight))
  return { width: Math.max(width, 220), height: Math.max(Math.floor(0.65 * width), 140) }
}

/** What to ask the device for, the best first: many phones refuse a demand and ignore a preference. */
export function cameraWishes(
  facing: Facing,
  cameras: readonly CameraDevice[],
  lastId: string | null,
): MediaTrackConstraints[] {
  const id = pickCamera(facing, cameras, lastId)?.id
  return [
    { facingMode: { exact: facing }, aspectRatio: 1.333333 },
    { facingMode: facing },
    ...(id ? [{ deviceId: { exact: id } }] : []),
  ]
}

export function otherFacing(facing: Facing): Facing {
  return facing === 'user' ? 'environment' : 'user'
}

function pickCamera(facing: Facing, cameras: readonly CameraDevice[], lastId: string | null): CameraDevice | undefined {
  const named = cameras.filter(({ label }) => LABELS[facing].test(label))
  const isOther = ({ id }: CameraDevice) => id !== lastId
  return named.find(isOther) ?? named[0] ?? cameras.find(isOther) ?? cameras.at(facing === 'user' ? 0 : -1)
}
