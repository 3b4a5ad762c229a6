// One booking in a list of the home: time, name, doctor and service. Opens the patient's chart if the booking has a
// patient.
import type { ReactNode } from "react";
import type { Reservation } from "../../data/records/bookings.ts";
import type { StaffMember } from "../../data/records/session.ts";
import { BookingWho } from "../staff-kit/board/BookingWho.tsx";
import { exceptionRowEdge, rowBase } from "../staff-kit/board/board-styles.ts";
import { type BoardException, needsSomebody } from "../staff-kit/board/booking-state.ts";
import { DoctorAndService } from "../staff-kit/board/DoctorAndService.tsx";
import { ExceptionTag } from "../staff-kit/board/ExceptionTag.tsx";
import { useStaff } from "../workspace/staff-context.tsx";
import styles from "./HomeRow.module.css";
import type { OpenProfile } from "./open-profile.ts";

type HomeRowProps = {
  booking: Reservation;
  staff: StaffMember[];
  onOpenProfile: OpenProfile;
  "data-role": string;
  /** Shown as a chip after the name. One that needs somebody colours the row too. */
  kind: BoardException | null;
  /** Shown after the name when there is no exception. */
  chip?: ReactNode;
  /** Left out where `details` shows the times. */
  time?: ReactNode;
  /** At the row's end. */
  details?: ReactNode;
  /** A button of its own, beside the one that opens the chart. */
  action?: ReactNode;
  secondarySize?: number;
};

export function HomeRow(props: HomeRowProps) {
  const { booking, staff, onOpenProfile, kind, time, chip, details, action, secondarySize = 11 } = props;
  const { isAr } = useStaff();
  const { id, patientId } = booking;
  const content = (
    <>
      {time && <bdi className={styles.time}>{time}</bdi>}
      <BookingWho booking={booking} chips={kind ? <ExceptionTag kind={kind} isAr={isAr} /> : chip}>
        <DoctorAndService booking={booking} staff={staff} scope="home" fontSize={secondarySize} />
      </BookingWho>
      {details}
    </>
  );
  const row = {
    style: kind && needsSomebody(kind) ? { ...rowBase, ...exceptionRowEdge } : rowBase,
    "data-role": props["data-role"],
    "data-res-id": id,
    "data-patient-id": patientId ?? undefined,
    "data-exception": kind ?? undefined,
  };
  const open = patientId ? () => onOpenProfile(patientId) : undefined;
  if (!action) {
    return (
      <li>
        <Pressable {...row} className={styles.row} onPress={open}>
          {content}
        </Pressable>
      </li>
    );
  }
  return (
    <li {...row} tabIndex={-1} className={styles.row}>
      <Pressable className={styles.main} onPress={open}>
        {content}
      </Pressable>
      {action}
    </li>
  );
}

type PressableProps = { className?: string; onPress?: () => void; children: ReactNode };

const Pressable = ({ onPress, ...rest }: PressableProps) =>
  onPress ? <button type="button" onClick={onPress} {...rest} /> : <div {...rest} />;
