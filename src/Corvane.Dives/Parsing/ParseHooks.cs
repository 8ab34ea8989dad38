namespace Corvane.Dives;

/// <summary>Called with every record that a log reader has dealt with.</summary>
public delegate void ParseRecordDelegate(uint recordType, byte[] record, DiveLog diveLog);

/// <summary>Called with every record that made or changed a sample.</summary>
public delegate void ParseSampleDelegate(byte[] record, DiveLogSample sample);
